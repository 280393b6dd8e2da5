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

/** `holds` says which of the topped rows stand in a tab, and `lists` which of the others. */
const tab = (name: string, code: typeof codes.projectListAll, holds: (row: ListEvent) => boolean, lists = holds) => ({
  name,
  code,
  holds,
  lists,
})

/**
 * One kind of event in lists: whose query answers a tab's pages, and which rows belong there. The topped ones of all tabs
 * come in one answer. New ones stand in the tab `mine`, and what becomes one reloads the list.
 */
export const projects = {
  name: '项目',
  tabs: [
    tab('全部', codes.projectListAll, row => !isFinished(row)),
    tab('我创建', codes.projectListMine, mine),
    tab('我参与', codes.projectListJoined, joined),
    tab('已完成', codes.projectListFinished, finished, isFinished),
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
    tab('我创建', codes.conferenceListMine, mine),
    tab('我参与', codes.conferenceListJoined, joined),
    tab('已完成', codes.conferenceListFinished, finished, isFinished),
  ],
  mine: 0,
  topped: codes.conferenceListTopped,
  one: codes.conferenceListOne,
  create: 'apps/durationevent/newConferenceWithDialog',
  becomes: [PubsubTags.DEventToConference, PubsubTags.DEventToProject],
  stored: storedConferences,
} as const

export type EventLists = typeof projects | typeof conferences
