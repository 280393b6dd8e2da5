import * as codes from '@/model/home'
import type { ListEvent } from '@/model/home'
import { PubsubTags } from '@/event/tags'
import { $utils } from '@/services'
import { storedConferences, storedProjects } from './stored'

const isMine = ({ creator }: ListEvent) => creator?.idCode === $utils.DC.getSubject().idCode
const isFinished = ({ state }: ListEvent) => state === 1

const mine = (row: ListEvent) => isMine(row) && !isFinished(row)
const joined = (row: ListEvent) => !isMine(row) && !isFinished(row)
const finished = (row: ListEvent) => isMine(row) && isFinished(row)

/**
 * One kind of event in lists: whose query answers a tab's pages, and which rows belong there. The topped ones of all tabs
 * come in one answer. New ones stand in the tab `mine`, and what becomes one reloads the list.
 */
export const projects = {
  name: '项目',
  tabs: [
    { name: '全部', code: codes.projectListAll, holds: (row: ListEvent) => !isFinished(row) },
    { name: '我创建', code: codes.projectListMine, holds: mine },
    { name: '我参与', code: codes.projectListJoined, holds: joined },
    { name: '已完成', code: codes.projectListFinished, holds: finished },
  ],
  mine: 1,
  topped: codes.projectListTopped,
  one: codes.projectListOne,
  create: 'apps/durationevent/newProjectWithDialog',
  becomes: [PubsubTags.DEventToProject],
  stored: storedProjects,
} as const

export const conferences = {
  name: '汇议',
  tabs: [
    { name: '我创建', code: codes.conferenceListMine, holds: mine },
    { name: '我参与', code: codes.conferenceListJoined, holds: joined },
    { name: '已完成', code: codes.conferenceListFinished, holds: finished },
  ],
  mine: 0,
  topped: codes.conferenceListTopped,
  one: codes.conferenceListOne,
  create: 'apps/durationevent/newConferenceWithDialog',
  becomes: [PubsubTags.DEventToConference, PubsubTags.DEventToProject],
  stored: storedConferences,
} as const

export type EventLists = typeof projects | typeof conferences
