import { ref, watch } from 'vue'
import { dispatch, dispatchPath } from '@/app/actions'
import { modal } from '@/kit/voices'
import type { ObjectLink } from '@/model/events'
import { isClass } from '@/model/objects'
import { VIDEO_LINK } from '@/model/objectLinks'
import { showFailure } from '@/services/failure'
import type { AddAction, FileHolder } from '../attachments/options'

interface Props {
  object: FileHolder
  /** the store action that saves the holder's whole list; without it the host saves */
  saveAction?: string
}

/** The links of one holder. Its own list changes only once the server has taken the new one. */
export function useLinks(props: Props, notice: (name: string, data?: unknown) => void) {
  const links = ref<ObjectLink[]>([])
  const setup = (holder: FileHolder = props.object) => void (links.value = [...(holder.links ?? [])])
  watch(
    () => props.object.links,
    () => setup(),
    { immediate: true },
  )

  async function save(changed: ObjectLink[]) {
    const before = links.value
    links.value = changed
    try {
      const { idCode } = props.object
      if (props.saveAction) await dispatchPath(props.saveAction, { vars: { object: { idCode, links: changed } } })
      Object.assign(props.object, { links: changed })
      notice('contentChanged', changed)
    } catch (error) {
      links.value = before
      showFailure(error)
    }
  }

  const add = () =>
    dispatch('apps/common/showAddUrlLink', props).then(
      () => {
        setup()
        notice('contentChanged', links.value)
      },
      () => undefined,
    )
  const edit = (link: ObjectLink) =>
    dispatch(isClass(link, VIDEO_LINK) ? 'apps/common/showEditVideoLink' : 'apps/common/showEditUrlLink', {
      vars: link,
    }).then(
      edited => save(links.value.map(one => (one.idCode === link.idCode ? edited : one))),
      () => undefined,
    )
  async function remove({ idCode }: ObjectLink) {
    if ((await modal({ title: '询问', content: '您确认要删除吗？' })).confirm)
      await save(links.value.filter(link => link.idCode !== idCode))
  }

  const buildActions = (): AddAction[] => [{ functionCode: 'addUrl', title: '网页链接', icon: 'e6bd', execute: add }]
  return { links, setup, add, edit, remove, buildActions }
}
