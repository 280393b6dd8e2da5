import type { MemberSelectVars } from './protocol'

export type GroupCode = 'recent' | 'project' | 'event' | 'team' | 'friend' | 'invite'

/** Only the named groups; all but them. */
export const FILTER_MODE_INCLUDE = 0
export const FILTER_MODE_EXCLUDE = -1
/** The groups that fit adding people to an event or a team, or choosing among them. */
export const FILTER_MODE_EVENT_ADD = 1
export const FILTER_MODE_EVENT_SELECT = 2
export const FILTER_MODE_TEAM_ADD = 3
export const FILTER_MODE_TEAM_SELECT = 4

const ALL: GroupCode[] = ['recent', 'event', 'project', 'team', 'friend', 'invite']

const byMode: Record<number, GroupCode[]> = {
  [FILTER_MODE_EVENT_ADD]: ['recent', 'project', 'team', 'friend', 'invite'],
  [FILTER_MODE_EVENT_SELECT]: ['recent', 'event', 'project', 'team', 'friend'],
  [FILTER_MODE_TEAM_ADD]: ['recent', 'team', 'friend', 'invite'],
  [FILTER_MODE_TEAM_SELECT]: ['recent', 'team', 'friend'],
}

/** Which groups of people are offered, in their order. */
export function groupRanges({ filterMode = FILTER_MODE_INCLUDE, ranges = [] }: MemberSelectVars['groupOptions'] = {}) {
  if (filterMode === FILTER_MODE_EXCLUDE) return ALL.filter(code => !ranges.includes(code))
  if (filterMode === FILTER_MODE_INCLUDE && ranges.length) return ranges
  return byMode[filterMode] ?? ALL
}

/** Whether a team's members are offered. A team isn't a source for itself. */
export function canShowTeam(
  team: { idCode: string },
  object: { idCode?: string } | null | undefined,
  { groupOptions, teamOptions }: MemberSelectVars,
) {
  if (groupOptions?.filterMode === FILTER_MODE_TEAM_ADD && team.idCode === object?.idCode) return false
  if (!teamOptions?.ranges?.length) return true
  return teamOptions.ranges.includes(team.idCode) !== (teamOptions.filterMode === FILTER_MODE_EXCLUDE)
}
