import { computed, ref, toRaw, watch } from 'vue'
import { withLateMark } from '@/components/page/lateMark'
import { usePage } from '@/kit/pages'
import { modal, toast } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { ContentClass, EventClass, LinkRight } from '@/model/eventClasses'
import { isGranted, type ContentLink } from '@/model/events'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { DEventUtils } from '@/event/utils'
import { NEW_ITEM, rootOf, useEvent } from '@/event/eventContext'

const { DC, getChildSettingKey_object } = $utils

/** What the content is, as its card gets it: a snapshot holds it as it was. */
function contentOf({ content }: ContentLink): Record<string, unknown> {
  const { data } = (content ?? {}) as { data?: Record<string, unknown> }
  if (!data || !isClass(content, ContentClass.SnapshotContent)) return content ?? {}
  // nobody watches the mark, and a computed value mustn't stir what it reads
  toRaw(data)._loadState = DEventUtils.LOADSTATE_CONTENT_LOADED
  return data
}

interface MenuCard {
  invoke(command: string, argument: { object: ContentLink; actions: ActionRecord[] }): unknown
}

/** One content of an event: what the user may do with it, whether it is folded, and its menu. */
export function useContentFrame(
  link: () => ContentLink,
  isReadonly: () => boolean,
  notice: (name: string, data?: unknown) => void,
) {
  const page = usePage()
  const { devent, focusCtl } = useEvent()!
  const isTemplate = computed(() => isClass(rootOf(devent), EventClass.Template))
  const isMine = computed(() => link().creator?.idCode === DC.getSubject().idCode)
  const isFocus = computed(() => focusCtl.focusId === link().idCode)

  const canEdit = computed(() => !isReadonly() && link().writeable === true)
  const rights = computed(() => ({
    canEdit: canEdit.value,
    showsTitle: !isGranted(link(), LinkRight.hideTitle),
    title: canEdit.value && !isGranted(link(), LinkRight.hideTitle) && isGranted(link(), LinkRight.editTitle),
    content: canEdit.value && isGranted(link(), LinkRight.editContent),
    order: canEdit.value && isGranted(link(), LinkRight.editOrder),
  }))

  const collapseKey = () => getChildSettingKey_object(DC.settingKeys.KEY_contentLink_collapse, link())
  const isCollapsed = ref(false)
  watch(
    () => [link().idCode, devent._settings_local],
    () => (isCollapsed.value = !!devent._settings_local?.[collapseKey()]),
    { immediate: true },
  )
  function toggle() {
    isCollapsed.value = !isCollapsed.value
    notice('setLinkExpand', { idCode: link().idCode, collapse: isCollapsed.value })
  }

  watch(
    () => isFocus.value && focusCtl.detailId === NEW_ITEM,
    begins => begins && isCollapsed.value && toggle(),
  )

  const object = computed(() => contentOf(link()))
  const params = computed(() => ({ devent, link: link(), object: object.value }))

  /** Shows the change at once and takes it back when the server refuses. */
  function save(actionPath: string, fields: Partial<ContentLink>, refused?: () => unknown) {
    const before = Object.fromEntries(Object.keys(fields).map(name => [name, link()[name as keyof ContentLink]]))
    const changed = Object.assign(link(), fields)
    notice('executeAction', {
      actionPath,
      body: { object: { idCode: changed.idCode }, vars: fields },
      onError(error: unknown) {
        Object.assign(changed, before)
        showFailure(error)
        refused?.()
      },
    })
  }

  /** What was typed stays offered until it is saved or dropped. */
  function editTitle(offered = link().title ?? '') {
    const { title = '' } = link()
    const vars = { title: '标题修改', maxLength: 80, value: offered }
    const saveTitle = () =>
      vars.value !== title &&
      save('apps/durationevent/setContentLinkTitle', { title: vars.value }, () => editTitle(vars.value))
    // what was typed counts also when the editor is dismissed; only 取消 drops it
    const close = ({ result }: { result: string }) =>
      (result === 'confirm' || (result !== 'cancel' && vars.value !== offered)) && saveTitle()
    notice('popupContentCard', {
      view: { viewPath: 'apps/durationevent/cards/CrdPopTextEditor', container: 'popupLineContainer' },
      body: { object: link(), vars, events: { close } },
    })
  }

  function setVisibility() {
    if (!canEdit.value) return
    const confirm = ({ isPrivate, whiteList }: Pick<ContentLink, 'isPrivate' | 'whiteList'>) =>
      save('apps/durationevent/setPrivate', { isPrivate, whiteList: isPrivate === 2 ? whiteList : [] })
    notice('popupContentCard', {
      view: { viewPath: 'apps/durationevent/cards/CrdContentLinkAuth', container: 'popupAuthContainer' },
      body: { object: link(), vars: { devent }, events: { confirm } },
    })
  }

  async function unlock() {
    if (!isMine.value) return toast('只有创建人可以解锁')
    const { confirm } = await modal({ title: '询问', content: '确定将内容解锁？' })
    if (confirm) notice('executeAction', { actionPath: 'apps/durationevent/unlockLink', body: { object: link() } })
  }

  /** What the server offers for the content now, what its card adds, and the title. */
  async function showMenu(loadActions: () => Promise<ActionRecord[]>, card?: MenuCard | null) {
    try {
      const actions = (await withLateMark(loadActions())).map(action =>
        action.functionCode === 'apps/durationevent/showSetAuth' ? { ...action, onExecute: setVisibility } : action,
      )
      if (isGranted(link(), LinkRight.customMenu)) card?.invoke('customMenu', { object: link(), actions })
      if (rights.value.title)
        actions.push({
          functionCode: 'editTitle',
          functionType: 0,
          name: '修改标题',
          order: 10,
          onExecute: () => editTitle(),
        })
      notice('popupCardMenu', { actions, params: { sender: page, object: link() } })
    } catch (error) {
      showFailure(error)
    }
  }

  /** Notices of the card and the menu go up with the content that they are about. */
  function onNotice(name: string, data?: unknown) {
    const given = data as { body?: { object?: unknown }; focusId?: string } | undefined
    if (given?.body && !given.body.object) given.body.object = link()
    if (name === 'setFocusId') return notice(name, { ...given, focusId: given?.focusId ?? link().idCode })
    if (name === 'unlock') return void unlock()
    if (name === 'setPrivate') return setVisibility()
    notice(name, data)
  }

  return {
    devent,
    isTemplate,
    isMine,
    isFocus,
    isCollapsed,
    rights,
    object,
    params,
    toggle,
    showMenu,
    onNotice,
    unlock,
    setVisibility,
  }
}
