import { computed, reactive, ref, shallowRef } from 'vue'
import { dispatchPath } from '@/app/actions'
import type { Content } from '@/components/rich/useQuill'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { DEvent, TitleContent } from '@/model/events'
import { isClass } from '@/model/objects'
import { readRich, writeRich, type RichItem } from '@/model/richText'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { noteFiles } from './noteFiles'

/** What is asked of the editor and the files at the end. */
interface Parts {
  text(): RichItem | undefined
  saveFiles(content: TitleContent): Promise<unknown>
  dropFiles(): unknown
}
export interface EditedText {
  object: DEvent | TitleContent
  vars?: {
    /** store actions that load and save it */
    queryAction?: string
    saveAction?: string
    /** the event in which a text stands that isn't its own */
    devent?: DEvent
  }
}

/**
 * Edits the text of an event, with its title, or of any other record that has a text and files. The opener's record
 * changes only once everything is saved.
 */
export function useTextEditor({ object: given, vars = {} }: EditedText, parts: () => Parts) {
  const object = given as DEvent & TitleContent
  const {
    queryAction = 'apps/durationevent/querySubEventDetail',
    saveAction = 'apps/durationevent/saveEventContent',
    devent,
  } = vars
  const isEvent = isClass(object, EventClass.Event)

  const title = ref('')
  const text = shallowRef<Content>()
  const content = reactive({ idCode: '' }) as TitleContent
  const failure = ref('')
  const state = reactive({ changed: false, uploading: false })

  /** Without the stored text nothing can be edited: saving would put an empty one in its place. */
  async function load() {
    failure.value = ''
    try {
      if (isEvent && !object.content) {
        const loaded = (await dispatchPath(queryAction, { object })) as { result?: DEvent } | undefined
        Object.assign(object, loaded?.result)
      }
      const stored = isEvent ? object.content : object
      if (!stored) throw new Error('The event has no content')
      const { idCode, attachments = [], links = [] } = stored
      title.value = object.title ?? ''
      Object.assign(content, { idCode, attachments: [...attachments], links: [...links] })
      text.value = readRich(stored.text)
      noteFiles(isEvent ? object : devent, attachments)
    } catch (error) {
      $utils.qnLogs.log('加载内容出错', error)
      failure.value = '加载内容出错，请重试'
    }
  }

  async function write() {
    const stored = isEvent ? object.content : object
    const item = parts().text()
    // an editor that hasn't loaded has changed nothing
    const kept = { ...content, text: item ? writeRich(item) : stored?.text }
    await parts().saveFiles(kept)
    const { idCode, text: written, attachments, links } = kept
    const fields = { idCode, text: written, attachments, links }
    const run = async (params: { object: object; vars: object }) =>
      ((await dispatchPath(saveAction, params)) as { result?: { idCode?: string } }).result

    if (isEvent) {
      const vars = { title: title.value.trim(), content: fields }
      const result = await run({ object: { ...object, title: vars.title }, vars })
      Object.assign(object, { title: vars.title, content: { ...stored, ...fields } }, result?.idCode && result)
    } else {
      const result = await run({ object: fields, vars: { object: fields } })
      Object.assign(object, fields, result?.idCode && result)
    }
  }

  let saving: Promise<boolean> | undefined
  /** False when something is missing or refused, which the user has been told. */
  async function save(): Promise<boolean> {
    const missing = state.uploading
      ? '有附件正在上传或上传出错，请检查'
      : isEvent && !title.value.trim() && '请输入标题'
    if (missing) {
      toast(missing)
      return false
    }
    if (!state.changed) return true
    saving = store()
    return saving.finally(() => (saving = undefined))
  }
  async function store() {
    showLoading('保存中...', { mask: true })
    try {
      await write()
      hideLoading()
    } catch (error) {
      hideLoading()
      showFailure(error, '保存失败')
      return false
    }
    state.changed = false
    return true
  }

  /** What becomes of the changes when the user leaves. Nothing is lost without his word. */
  async function askToLeave(): Promise<'saved' | 'dropped' | 'stays'> {
    if (saving) return (await saving) ? 'saved' : 'stays'
    if (!state.changed) return 'dropped'
    const { uploading } = state
    const { confirm, dismissed } = await modal({
      title: '询问',
      content: uploading ? '有附件正在上传，是否放弃?' : '内容有修改，是否保存？',
      confirmText: uploading ? '继续上传' : '保存',
      cancelText: '放弃',
    })
    if (dismissed || (confirm && uploading)) return 'stays'
    if (confirm) return (await save()) ? 'saved' : 'stays'
    parts().dropFiles()
    state.changed = false
    return 'dropped'
  }

  void load()
  return {
    isEvent,
    owner: computed(() => (isEvent ? object : devent)),
    title,
    text,
    /** with its files and links, as the editor has them now */
    content,
    failure,
    state,
    load,
    save,
    askToLeave,
    change: () => void (state.changed = true),
  }
}
