import { computed, ref, shallowRef } from 'vue'
import { modal } from '@/kit/voices'
import type { ListItem } from '@/model/eventCodes'
import { showFailure } from '@/services/failure'
import { isEmptyItem, isReference } from './listItems'
import type { ListItems } from './useListItems'

type Items = Pick<ListItems, 'items' | 'add' | 'setTitle' | 'remove'>

/**
 * One line under the user's hands, then the next. A new one reaches the server with its first words, so that nothing
 * empty stays behind; whatever fails to be saved stays in the editor.
 */
export function useItemEditor(object: Partial<ListItem> | undefined, items: Items) {
  // popups know no better than an empty record for none
  const first = object?.idCode ? (object as ListItem) : undefined
  const held = shallowRef(first)
  /** Undefined until the server has the line. The list may be loaded again while the user writes. */
  const item = computed(() => items.items.value.find(({ idCode }) => idCode === held.value?.idCode) ?? held.value)
  const text = ref(first?.title ?? '')
  const isNew = ref(!first)

  /** One after the other: the second may be about the line that the first has just made. */
  let latest: Promise<unknown> = Promise.resolve()
  function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const run = latest.then(work)
    latest = run.catch(() => undefined)
    return run
  }

  const save = () =>
    inTurn(async () => {
      const title = text.value
      if (item.value) {
        if (!isReference(item.value) && title !== (item.value.title ?? '')) await items.setTitle(item.value, title)
      } else if (title.trim()) held.value = await items.add(title)
    })

  /** False when it failed, which the user has been told. */
  async function saved() {
    try {
      await save()
      return true
    } catch (error) {
      showFailure(error, '保存失败')
      return false
    }
  }

  /** Files, comments and people need a line to belong to, also before its first words. */
  async function ensureItem() {
    if (!(await saved())) return false
    if (!item.value) {
      try {
        held.value = await inTurn(() => items.add(''))
      } catch (error) {
        showFailure(error)
      }
    }
    return !!item.value
  }

  /** What is typed meanwhile would belong to neither line. */
  const isGoingOn = ref(false)
  async function next() {
    if (!text.value.trim() || isGoingOn.value) return
    isGoingOn.value = true
    if (await saved()) {
      held.value = undefined
      text.value = ''
      isNew.value = true
    }
    isGoingOn.value = false
  }

  async function beforeClose(question: { isCancel: boolean }) {
    if (await saved()) {
      if (item.value && isEmptyItem(item.value)) void items.remove(item.value)
      return
    }
    const { confirm } = await modal({ title: '询问', content: '内容还没有保存，确定放弃吗？', showCancel: true })
    question.isCancel = !confirm
  }

  return { item, text, isNew, isGoingOn, saved, ensureItem, next, beforeClose }
}
export type Editor = ReturnType<typeof useItemEditor>
