/*
 * Answers the questions readers ask about knowledge teams: finding them, following them, counting
 * their learners and searching their posts. A row of teams counts as a knowledge team only while
 * its knowledge column isn't empty, and teamRow is the gate that checks this, for other features
 * as well. Team rows leave through toTeam and followed ones through toLearner, which nests the
 * team in the learner's record.
 */
import { GroupSovv } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/knowledge'
import { KnowledgeClass, type KnowledgePost, type LearnerRecord } from '@/model/knowledge'
import { TeamClass, type TeamRecord } from '@/model/teams'
import { answer, refuse, type Call } from '../../answers'
import { view } from '../../menus'
import { pageOf } from '../../paging'
import { holds } from '../../searching'
import { userOf } from '../../users'
import { classCodesOf, iso } from '../events/records'
import type { EventRow } from '../events/tables'
import { follow } from './learners'
import { classesOf, teamToLead, type TeamRow } from '../people/teams'

/** The team whose posts are the user guide. */
export const SYSTEM_TEAM = `${TeamClass.Team}@000000000000000000000001_000000000000000000000001`

view({ group: GroupSovv.detailPage, classCode: KnowledgeClass.Team }, { viewPath: 'user/dialogs/DlgKnowledgeTeamInfo' })

const toTeam = ({ server }: Pick<Call, 'server'>, row: TeamRow): TeamRecord => ({
  idCode: row.idCode,
  classCodes: classesOf(row),
  name: row.name,
  logo: row.logo,
  remark: row.brief,
  creator: userOf(server, row.creator),
  enableAIServiceAgent: row.idCode === SYSTEM_TEAM,
})

/**
 * An ordinary workspace is refused just like an unknown id. Callers get a row or don't get past
 * this call, so they can use its idCode unchecked.
 */
export const teamRow = ({ db }: Pick<Call, 'db'>, idCode = '') =>
  db.get<TeamRow>("SELECT * FROM teams WHERE idCode = ? AND knowledge <> ''", idCode) ??
  refuse('服务号不存在', 'team.notFound')

/**
 * The result is spread into LIMIT ? OFFSET ?, so the limit has to come first and both have to stay
 * the last parameters of a query.
 */
const page = (asked: { from: number; size: number }) => pageOf(asked, { usual: 20 })

answer(codes.querySystemTeam, call => [toTeam(call, teamRow(call, SYSTEM_TEAM))])
answer(codes.queryKnowledgeTeam, call => [toTeam(call, teamRow(call, call.vars.idCode))])
// The words travel as one JSON array, so the SQL stays the same however many there are. A team is
// found when no word is missing from its knowledge: "lamp rent" becomes ["lamp","rent"] and needs
// both, in any order. Unlike the search of posts, instr minds upper and lower case.
answer(codes.searchKnowledgeTeams, call =>
  call.db
    .all<TeamRow>(
      `SELECT * FROM teams WHERE knowledge <> ''
        AND NOT EXISTS (SELECT 1 FROM json_each(?) WHERE NOT instr(knowledge, value)) ORDER BY name LIMIT ? OFFSET ?`,
      JSON.stringify(String(call.vars.keyword ?? '').split(' ')),
      ...page(call.vars),
    )
    .map(row => toTeam(call, row)),
)

type Learner = TeamRow & { learner: string; level: number }
const toLearner = (call: Call<unknown>, row: Learner): LearnerRecord => ({
  idCode: row.learner,
  level: row.level,
  memberOf: toTeam(call, row),
})
/**
 * Both tables have an idCode, so the learner's gets a name of its own and the team's stays where
 * toTeam reads it. The text ends within its WHERE, so the user is bound first and callers may
 * append AND or ORDER BY.
 */
const LEARNERS = `SELECT teams.*, learners.idCode AS learner, level FROM learners JOIN teams ON teams.idCode = team
  WHERE user = ?`
answer(codes.queryFollowedTeams, call =>
  call.db
    .all<Learner>(`${LEARNERS} ORDER BY name LIMIT ? OFFSET ?`, call.user.idCode, ...page(call.vars))
    .map(row => toLearner(call, row)),
)
answer(codes.queryLearnerMe, call =>
  call.db
    .all<Learner>(`${LEARNERS} AND team = ?`, call.user.idCode, call.vars.teamIdCode)
    .map(row => toLearner(call, row)),
)
// Following twice changes nothing: the second insert is ignored, and the learner keeps idCode and
// level.
answer(codes.followTeam, call => void follow(call.server, teamRow(call, call.object.idCode).idCode, call.user.idCode))
// No teamRow here, so a team that is no knowledge team any more can still be left. The level goes
// with the row, and following again starts at 0.
answer(codes.unfollowTeam, call => {
  call.db.run('DELETE FROM learners WHERE team = ? AND user = ?', call.object.idCode ?? '', call.user.idCode)
})

answer(codes.countLearners, call => {
  const { team } = teamToLead(call, call.vars._tenant?.idCode)
  // Levels 0, 0 and 2 give a learnerCount of 3, a learner0Count of 2 and a learner2Count of 1. A
  // level above 4 would show in the total alone.
  const levels = call.db.all<{ level: number }>('SELECT level FROM learners WHERE team = ?', team.idCode)
  const at = (level: number) => levels.filter(learner => learner.level === level).length
  return {
    learnerCount: levels.length,
    learner0Count: at(0),
    learner1Count: at(1),
    learner2Count: at(2),
    learner3Count: at(3),
    learner4Count: at(4),
  }
})

/** What a post says, without the marks of its formatting. */
const WORDS = `title || coalesce(
  iif(json_valid(more ->> 'text'), (more ->> 'text') ->> '$[0].text', NULL), more ->> 'text', '')`

answer(codes.searchPosts, call => {
  const { teamIdCode, keyword = '', offset, limit } = call.vars
  return call.db
    .all<EventRow>(
      `SELECT * FROM events WHERE tenant = ? AND purpose = ? AND ${holds(WORDS, '?')}
        ORDER BY createTime LIMIT ? OFFSET ?`,
      teamRow(call, teamIdCode).idCode,
      EventClass.KnowledgePost,
      String(keyword),
      ...page({ from: offset, size: limit }),
    )
    .map((row): KnowledgePost => ({
      idCode: row.idCode,
      classCodes: classCodesOf(row),
      title: row.title,
      createTime: iso(row.createTime),
      iconImageUrl: row.icon,
      state: 0,
      level: row.level,
    }))
})
