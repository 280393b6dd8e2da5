import { ref, watch } from 'vue'
import { dispatch } from '@/apps/actions'
import { modal } from '@/kit/voices'
import type { ObjectLink } from '@/model/events'
import { isClass } from '@/model/objects'
import { linksIn, VIDEO_LINK } from '@/model/objectLinks'
import { showFailure } from '@/services/failure'
import type { AddAction, FileHolder } from '../attachments/options'
import { changeLinks, tellLinked, withChanges, type LinksAction } from './changeLinks'

interface Props {
  object: FileHolder
  /** the action that saves the holder's whole list; without it the host saves */
  saveAction?: LinksAction
  /** the event that has the holder */
  owner?: { idCode: string } | null
}

/** The links of one holder. Its own list changes only once the server has taken the new one. */
export function useLinks(props: Props, notice: (name: string, data?: unknown) => void) {
  const links = ref<ObjectLink[]>([])
  const setup = (holder: FileHolder = props.object) => void (links.value = linksIn(holder.links))
  watch(
    () => props.object.links,
    () => setup(),
    { immediate: true },
  )

  const told = () => props.saveAction && props.owner && tellLinked(props.owner)

  /** False when it failed, which the user has been told. */
  async function save(change: (all: ObjectLink[]) => ObjectLink[]) {
    try {
      links.value = change(links.value)
      await changeLinks(props.object, change, props.saveAction)
      setup()
      notice('contentChanged', links.value)
      return true
    } catch (error) {
      setup()
      showFailure(error)
      return false
    }
  }

  const add = () =>
    dispatch('apps/common/showAddUrlLink', props).then(
      () => {
        setup()
        told()
        notice('contentChanged', links.value)
      },
      () => undefined,
    )
  const edit = (link: ObjectLink) =>
    dispatch(isClass(link, VIDEO_LINK) ? 'apps/common/showEditVideoLink' : 'apps/common/showEditUrlLink', {
      vars: link,
    }).then(
      edited => save(withChanges(link, edited)),
      () => undefined,
    )
  async function remove({ idCode }: ObjectLink) {
    const { confirm } = await modal({ title: '询问', content: '您确认要删除吗？' })
    if (confirm && (await save(all => all.filter(link => link.idCode !== idCode)))) told()
  }

  const buildActions = (): AddAction[] => [{ functionCode: 'addUrl', title: '网页链接', icon: 'e6bd', execute: add }]
  return { links, setup, add, edit, remove, buildActions }
}
