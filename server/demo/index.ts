import type { TeamServer } from '../teamServer'
import { addPeople } from './people'
import { addProjects } from './projects'

/** Writes the demo team into an empty data folder. Each feature adds its own life to it. */
export async function fillEmptyServer(server: TeamServer) {
  if (server.db.get('SELECT 1 FROM users LIMIT 1')) return
  await addPeople(server)
  addProjects(server)
}
