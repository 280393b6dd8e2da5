import { bff, query } from './codes'
import type { ListEvent } from './home'
import type { TeamRecord } from './teams'
import type { TemplateInfo } from './templates'

export const KnowledgeClass = {
  Team: 'kelbo.admin.team.KnowledgeTeam',
  /** offers its knowledge to everybody; with `Team` */
  Public: 'kelbo.admin.team.PublicKnowledgeTeam',
} as const

/** A user follows a workspace that publishes what it knows. */
export interface LearnerRecord {
  idCode: string
  memberOf: TeamRecord
  /** from 0 */
  level: number
}
export interface KnowledgePost extends ListEvent {
  level: number
}

type Page = { from: number; size: number }
export const queryFollowedTeams = query<Page & { userIdCode: string }, LearnerRecord>(
  'kelbo.config.admin.team.tpl.learnerMeList',
)
/** The keyword in pinyin; empty finds all. */
export const searchKnowledgeTeams = query<Page & { keyword: string }, TeamRecord>(
  'kelbo.config.admin.team.tpl.knowledgeTeams_search',
)
/** Whose posts are the user guide. */
export const querySystemTeam = query<void, TeamRecord>('kelbo.config.admin.team.tpl.platform.systemTeam')
export const searchPosts = bff<{ offset: number; limit: number; keyword: string; teamIdCode: string }, KnowledgePost[]>(
  'kelbo.config.admin.team.bff.knowledgePost_search',
)

export const queryKnowledgeTeam = query<{ idCode: string; subjectId: string }, TeamRecord>(
  'kelbo.config.admin.team.tpl.queryTeamInfo',
)
export const queryLearnerMe = query<{ teamIdCode: string; userIdCode: string }, LearnerRecord>(
  'kelbo.config.admin.team.tpl.learnerMe',
)
export const followTeam = bff('kelbo.config.admin.team.bff.knowledge.learner.add')
export const unfollowTeam = bff('kelbo.config.admin.team.bff.knowledge.learner.quit')

/** Followers by their level, which counts from 0. */
export type LearnerCounts = Record<'learnerCount' | `learner${0 | 1 | 2 | 3 | 4}Count`, number>
export const countLearners = bff<{ _tenant: { idCode: string } }, LearnerCounts>(
  'kelbo.config.admin.team.bff.knowledge.learners.getCount',
)

type Search = { offset: number; limit: number; teamIdCode: string }
/** What a knowledge team offers to its followers, in groups. */
export const queryTemplateGroups = query<{ idCode: string }, { idCode: string; name: string }>(
  'kelbo.config.event.template.tpl.group.queryAll',
)
export const searchTeamTemplates = bff<Search & { keyword: string; groupIdCode: string | null }, TemplateInfo[]>(
  'kelbo.config.admin.team.bff.knowledgeTemplateInfo_search',
)
/** What the user has begun there. */
export const listOwnProjects = bff<Search, ListEvent[]>('kelbo.config.admin.team.bff.myProjects')

/** Puts an event among what its workspace tells its followers; `unpostEvent` takes it back. */
export const postEvent = bff('kelbo.config.admin.team.bff.knowledge.event.post')
export const unpostEvent = bff('kelbo.config.admin.team.bff.knowledge.event.unpost')
