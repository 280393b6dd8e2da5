import { storage } from '@/kit/storage'
import { answerRequests } from '@/kit/testing'
import type { startTeam, Name } from '../../server/testTeam'
import { TOKEN_KEY } from './gateway'
import { fillSubject } from './session'
import { personId } from '../../server/demo/people'

/** Until the test ends, the services speak with a team server in the same process, as one of its people. */
export function actAs(team: ReturnType<typeof startTeam>, name: Name) {
  fillSubject({ idCode: personId(name), name })
  storage.set(TOKEN_KEY, team.tokenOf(name))
  answerRequests((url, { method, headers, body }) => {
    const { pathname, search } = new URL(url)
    return fetch(new URL(pathname + search, team.url), { method, headers, body })
  })
}
