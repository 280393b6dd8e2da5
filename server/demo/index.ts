import type { TeamServer } from '../teamServer'
import { hashPassword } from '../users'
import { addAmounts } from './amounts'
import { addAudits } from './audits'
import { addDeeperTasks } from './deeper'
import { addFinance } from './finance'
import { addApprovals } from './approvals'
import { addAttendance } from './attendance'
import { addChats } from './chats'
import { addContracts } from './contracts'
import { addDrafts } from './drafts'
import { addFollowed } from './followed'
import { addForms } from './forms'
import { addFlows } from './flows'
import { addKnowledge } from './knowledge'
import { addMarket } from './market'
import { addNotices } from './notices'
import { addPartnerships } from './partners'
import { addPeople, DEMO_PASSWORD } from './people'
import { addProjects } from './projects'
import { addResults } from './results'
import { addDates } from './schedules'
import { addServices } from './services'
import { addShares } from './shares'
import { addSupplierReview } from './supplierReview'
import { addTags } from './tags'
import { addTaskContents } from './subEvents'
import { addTemplates } from './templates'
import { addVotes } from './votes'

/** Writes the demo team into an empty data folder. Each feature adds its own life to it. */
export async function fillEmptyServer(server: TeamServer) {
  if (server.db.get('SELECT 1 FROM users LIMIT 1')) return
  const password = await hashPassword(DEMO_PASSWORD)
  server.db.transaction(() => {
    addPeople(server, password)
    addPartnerships(server)
    addProjects(server)
    addTaskContents(server)
    addDeeperTasks(server)
    addSupplierReview(server)
    addTemplates(server)
    addTags(server)
    addDates(server)
    addAttendance(server)
    addResults(server)
    addShares(server)
    addChats(server)
    addNotices(server)
    addKnowledge(server)
    addServices(server)
    addMarket(server)
    addVotes(server)
    addAmounts(server)
    addAudits(server)
    addFinance(server)
    addApprovals(server)
    addFlows(server)
    addForms(server)
    addContracts(server)
    addFollowed(server)
    addDrafts(server)
  })
}
