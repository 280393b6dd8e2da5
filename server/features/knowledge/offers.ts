/*
 * Lists the template groups of a knowledge team, its published templates and the projects the
 * caller began there. Each answer passes the asked id through teamRow first, so anything but a
 * knowledge team is refused before a list is made.
 */
import { EventClass } from '@/model/eventClasses'
import { listOwnProjects, queryTemplateGroups, searchTeamTemplates } from '@/model/knowledge'
import { answer } from '../../answers'
import { tables } from '../../db'
import { pageOf } from '../../paging'
import { NAMED, toListEvent, type NamedRow } from '../events/lists'
import { publishedOf } from '../templates/eventsTemplateLists'
import { teamRow } from './knowledge'

/** What a knowledge team offers beside its posts: templates in groups, and what its followers have made of them. */
tables(`
  CREATE TABLE IF NOT EXISTS templateGroups (idCode TEXT PRIMARY KEY, team TEXT NOT NULL, name TEXT NOT NULL);
`)

// Groups come in the order they were added, which works only as long as the table keeps its rowid.
answer(queryTemplateGroups, call =>
  call.db.all(
    'SELECT idCode, name FROM templateGroups WHERE team = ? ORDER BY rowid',
    teamRow(call, call.vars.idCode).idCode,
  ),
)

answer(searchTeamTemplates, call => {
  const { teamIdCode, groupIdCode: group, ...wanted } = call.vars
  return publishedOf(call, teamRow(call, teamIdCode), { ...wanted, group }).templateInfoList
})

// Only the maker counts, not the following, so projects stay listed after somebody has unfollowed
// the team. Those inside another project are left out.
answer(listOwnProjects, call => {
  const { teamIdCode, offset, limit } = call.vars
  return call.db
    .all<NamedRow>(
      `${NAMED} WHERE tenant = ? AND creator = ? AND purpose IN ('${EventClass.Project}', '${EventClass.FlowTask}')
        AND parent IS NULL ORDER BY changedAt DESC LIMIT ? OFFSET ?`,
      teamRow(call, teamIdCode).idCode,
      call.user.idCode,
      ...pageOf({ from: offset, size: limit }, { usual: 20 }),
    )
    .map(toListEvent)
})
