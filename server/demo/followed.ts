import type { TeamServer } from '../teamServer'
import { addAuxTag, follow } from '../features/events/followed'
import { personId } from './people'

/** 周敏 keeps what she follows under two names. */
export function addFollowed(server: TeamServer) {
  const user = personId('周敏')
  const [often] = ['常看', '本季重点'].map(title => addAuxTag(server, user, title))
  const topped = server.db.all<{ event: string }>('SELECT event FROM eventsTopped WHERE user = ?', user)
  for (const { event } of topped) follow(server, user, event, [often!])
}
