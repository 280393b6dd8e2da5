import { ContentClass, LinkRight, Visibility } from '@/model/eventClasses'
import * as codes from '@/model/eventCodes'
import { isGranted, type DEvent } from '@/model/events'
import { getOrInsertSubEventList } from '@/model/subEvents'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { visibilityOf } from '../contents/visibility'
import { plain } from '../plainCalls'
import { PubsubTags } from '@/event/tags'

export const addSubEventItem = plain(codes.addSubEventItem)
export const delSubEventItem = plain(codes.deleteSubEventItem)
export const setSubEventItemTitle = plain(codes.setSubEventItemTitle)
export const setSubEventIndex = plain(codes.setSubEventItemIndex)

/** Where further tasks go: the last list that everybody sees and the user may write in. */
const openList = ({ contentLinks = [] }: DEvent) =>
  contentLinks
    .filter(
      link =>
        link.contentClassCode === ContentClass.SubEventList &&
        isGranted(link, LinkRight.editContent) &&
        visibilityOf(link) === Visibility.Public,
    )
    .at(-1)

/** Lets the user write a further task of an event, whose page goes to the list for it. */
export async function newSubEventItem({ object }: { object: DEvent }): Promise<void> {
  const list = openList(object)
  if (list) return void $utils.publish(PubsubTags.DEventSubEventNew, list)
  const { idCode } = object
  const { result: link } = await $utils.uiService.executeBffAction(getOrInsertSubEventList, { object: { idCode } })
  void $utils.publish(PubsubTags.DEventRefresh, { object, vars: { newSubEventItem: true, link } })
}

export const addCheckItem = plain(codes.addCheckItem)
export const delCheckItem = plain(codes.deleteCheckItem)
export const setCheckItemIndex = plain(codes.setCheckItemIndex)
export const moveCheckItemLists = plain(codes.moveCheckLists)
export const copyCheckItemLists = plain(codes.copyCheckLists)

/** A reply without an item is a refusal. */
export async function setCheckItem(
  params: CallParams<{ state?: number; title?: string }>,
): Promise<Reply<codes.ListItem>> {
  const reply = await $utils.uiService.executeBffAction(codes.setCheckItem, params)
  if (!reply.result) return Promise.reject(reply)
  Object.assign(params.object ?? {}, { newEditing: reply.result.newEditing })
  return reply as Reply<codes.ListItem>
}

export const addRequirement = plain(codes.addRequirement)
export const delRequirement = plain(codes.deleteRequirement)
export const setRequirementTitle = plain(codes.setRequirementTitle)
export const finishRequirement = plain(codes.finishRequirement)
export const unfinishRequirement = plain(codes.unfinishRequirement)
