import { computed, ref, toRaw, watch } from 'vue'
import { withLateMark } from '@/components/page/lateMark'
import { usePage } from '@/kit/pages'
import { modal, toast } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { ContentClass, EventClass, EventRight, LinkRight, Visibility } from '@/model/eventClasses'
import { isGranted, type ContentLink, type DEvent } from '@/model/events'
import { isClass, type UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { rewriting } from '@/services/rewriting'
import { DEventUtils } from '@/event/utils'
import { NEW_ITEM, rootOf, useEvent } from '@/event/eventContext'
import { showMenu } from '@/event/showMenu'
import { useEventActions } from '../page/useEventActions'
import { setContentLinkTitle, setPrivate, unlockLink } from './actions'

const { DC, getChildSettingKey_object } = $utils

/** What the content is, as its card gets it: a snapshot holds it as it was. */
function contentOf({ content }: ContentLink): Record<string, unknown> {
  const { data } = (content ?? {}) as { data?: Record<string, unknown> }
  if (!data || !isClass(content, ContentClass.SnapshotContent)) return content ?? {}
  // nobody watches the mark, and a computed value mustn't stir what it reads
  toRaw(data)._loadState = DEventUtils.LOADSTATE_CONTENT_LOADED
  return data
}

/** It shows its title only. */
export const isFolded = ({ _settings_local }: DEvent, link: ContentLink) =>
  !!_settings_local?.[getChildSettingKey_object(DC.settingKeys.KEY_contentLink_collapse, link)]

interface MenuCard {
  invoke(command: string, argument: { object: ContentLink; actions: ActionRecord[] }): unknown
}

/** One content of an event: what the user may do with it, whether it is folded, and its menu. */
export function useContentFrame(link: () => ContentLink, isReadonly: () => boolean) {
  const page = usePage()
  const event = useEvent()!
  const { devent, focusCtl } = event
  const isTemplate = computed(() => isClass(rootOf(devent), EventClass.Template))
  const isMine = computed(() => link().creator?.idCode === DC.getSubject().idCode)
  const isFocus = computed(() => focusCtl.focusId === link().idCode)

  const canEdit = computed(() => !isReadonly() && link().writeable === true)
  /** Its maker unlocks it by the mark. */
  const unlocksOthers = computed(
    () => !isReadonly() && link().writeable === false && isGranted(devent, EventRight.editMembers),
  )
  const rights = computed(() => ({
    canEdit: canEdit.value,
    showsTitle: !isGranted(link(), LinkRight.hideTitle),
    title: canEdit.value && !isGranted(link(), LinkRight.hideTitle) && isGranted(link(), LinkRight.editTitle),
    content: canEdit.value && isGranted(link(), LinkRight.editContent),
    order: canEdit.value && isGranted(link(), LinkRight.editOrder),
  }))
  const hasMenu = computed(() => rights.value.title || unlocksOthers.value)

  const isCollapsed = ref(false)
  watch(
    () => [link().idCode, devent._settings_local, isFolded(devent, link())],
    () => (isCollapsed.value = isFolded(devent, link())),
    { immediate: true },
  )
  function toggle() {
    isCollapsed.value = !isCollapsed.value
    event.expand(link(), !isCollapsed.value)
  }

  watch(
    () => isFocus.value && focusCtl.detailId === NEW_ITEM,
    begins => begins && isCollapsed.value && toggle(),
  )

  const object = computed(() => contentOf(link()))
  const params = computed(() => ({ devent, link: link(), object: object.value }))

  /**
   * Shows the change at once and takes it back when the server refuses. Somebody may have changed it meanwhile, and without
   * an answer nobody knows whether the server did.
   */
  async function save(fields: Partial<ContentLink>, send: (object: { idCode: string }) => Promise<unknown>) {
    const before = Object.fromEntries(Object.keys(fields).map(name => [name, link()[name as keyof ContentLink]]))
    const changed = Object.assign(link(), fields)
    event.changed()
    try {
      await send({ idCode: changed.idCode })
    } catch (error) {
      Object.assign(changed, before)
      showFailure(error)
      event.refresh({ hideLoading: true })
      return error
    }
  }

  /** What was typed stays offered until it is saved or dropped. */
  function editTitle(offered = link().title ?? '', inWords = rewriting()) {
    const { title = '' } = link()
    const vars = { title: '标题修改', maxLength: 80, value: offered }
    async function saveTitle() {
      const fields = { title: vars.value }
      if (fields.title === title) return
      const error = await save(fields, object =>
        inWords(fields.title, title, (words, known) =>
          setContentLinkTitle({
            object,
            vars: { title: words, _base: { title: known } },
          }),
        ),
      )
      if (error) editTitle(fields.title, inWords)
    }
    // what was typed counts also when the editor is dismissed; only 取消 drops it
    const close = ({ result }: { result: string }) =>
      (result === 'confirm' || (result !== 'cancel' && vars.value !== offered)) && saveTitle()
    event.popup(
      { viewPath: 'apps/durationevent/cards/CrdPopTextEditor', container: 'popupLineContainer' },
      { object: link(), vars, events: { close } },
    )
  }

  function setVisibility() {
    if (!canEdit.value) return
    const confirm = ({ isPrivate, whiteList }: { isPrivate: number; whiteList: UserRecord[] }) => {
      const vars = { isPrivate, whiteList: isPrivate === Visibility.WhiteList ? whiteList : [] }
      return save(vars, object => setPrivate({ object, vars }))
    }
    event.popup(
      { viewPath: 'apps/durationevent/cards/CrdContentLinkAuth', container: 'popupAuthContainer' },
      { object: link(), vars: { devent }, events: { confirm } },
    )
  }

  async function unlock() {
    if (!isMine.value) return toast('只有创建人可以解锁')
    const { confirm } = await modal({ title: '询问', content: '确定将内容解锁？' })
    if (!confirm) return
    event.changed()
    await unlockLink({ object: link() }).catch(showFailure)
    // only then the server says what he may do with it
    event.refresh({ hideLoading: true })
  }

  /** What the server offers for the content now, what its card adds, and the title. */
  async function openMenu(loadActions: () => Promise<ActionRecord[]>, card?: MenuCard | null) {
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
      void showMenu(page, actions, link(), devent)
    } catch (error) {
      showFailure(error)
      // a colleague may have deleted it
      if (isRefusal(error)) event.refresh({ hideLoading: true })
    }
  }

  return {
    devent,
    isTemplate,
    isMine,
    isFocus,
    isCollapsed,
    rights,
    hasMenu,
    object,
    params,
    toggle,
    openMenu,
    focus: () => event.focus({ focusId: link().idCode }),
    ended: useEventActions(devent, event).ended,
    unlock,
    setVisibility,
  }
}
