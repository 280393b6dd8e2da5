import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import type { ContentLink, DEvent } from '@/model/events'
import { TASK_CONTENTS } from '@/model/subEvents'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { isReference } from '@/event/items/listItems'
import type { Editor } from '@/event/items/useItemEditor'
import { updateTask } from '@/event/items/tasks'
import { querySubEventDetail } from '../page/loadActions'
import type { SubEvents } from './useSubEvents'

const { qnLogs, uiService } = $utils

/** What a task holds beside its words: the server names the kinds that can be set here, without opening the task. */
export function useTaskContents(tasks: SubEvents, { item, ensureItem }: Editor) {
  /** with its contents, which the line in the list doesn't have */
  const task = shallowRef<DEvent>()
  const kinds = ref<string[]>([])
  const canEdit = computed(() => tasks.canEdit.value && !isReference(item.value))
  const heldAs = (kind: string) => task.value?.contentLinks?.find(link => link.contentClassCode === kind)
  /** Not while it is fixed what was agreed on for the task. */
  const canAdd = (kind: string) =>
    task.value?._settings?.['cmd.content']?.some(({ clientOptions }) => clientOptions?.contentClassCode === kind) ??
    true
  const contents = computed(() =>
    kinds.value.flatMap(kind => {
      const link = heldAs(kind)
      const isOpen = canEdit.value && (link ? !!link.writeable : canAdd(kind))
      return link || isOpen ? { kind, link, canEdit: isOpen } : []
    }),
  )

  async function loadTask() {
    const event = item.value?.event
    if (!event) return
    const { idCode, classCodes } = event
    const loaded: DEvent = reactive({ idCode, classCodes })
    await querySubEventDetail({ object: loaded })
    if (item.value?.event?.idCode === idCode) task.value = loaded
  }
  async function loadKinds() {
    const { idCode, classCodes } = item.value?.event ?? tasks.event()!
    const question = { group: GroupSovf.option_sub, tag: EventClass.Event }
    const { result } = await uiService.queryAction(question, { object: { idCode, classCodes } })
    const offered = result.find(({ functionCode }) => functionCode === TASK_CONTENTS)
    kinds.value = (offered?.clientOptions?.contentClassCodes ?? []) as string[]
  }
  const logged = (error: unknown) => qnLogs.log('加载子项内容出错', error)
  watch(
    () => item.value?.event?.idCode,
    () => {
      task.value = undefined
      void loadTask().catch(logged)
    },
    { immediate: true },
  )
  void loadKinds().catch(logged)

  async function create(kind: string) {
    const { idCode, classCodes } = item.value!.event!
    const object = { idCode, classCodes }
    const { result } = await uiService.queryAction({ group: 'cmd.content', tag: EventClass.Event }, { object })
    const action = result.find(({ clientOptions }) => clientOptions?.contentClassCode === kind)
    if (!action) return toast('设置内容出错，未找到对应的新增方法')
    await uiService.executeAction(action, { object, vars: {} })
    await loadTask()
  }

  const opened = shallowRef<ContentLink>()
  async function open(kind: string) {
    if (!(await ensureItem())) return
    try {
      // what isn't known yet may be there all the same
      if (!task.value) await loadTask()
      if (!heldAs(kind)) {
        showLoading('正在初始化...', { mask: true })
        await create(kind)
      }
      opened.value = heldAs(kind)
    } catch (error) {
      showFailure(error)
    }
    hideLoading()
  }

  /** The button says what was set, and the line shows a mark for it. */
  async function close() {
    opened.value = undefined
    try {
      await loadTask()
      if (item.value && task.value) updateTask(item.value, task.value)
      tasks.told()
    } catch (error) {
      logged(error)
    }
  }

  return { task, contents, opened, open, close }
}
