import { computed, reactive, ref, shallowRef } from 'vue'
import { dispatchPath } from '@/app/actions'
import type { Content } from '@/components/rich/useQuill'
import { onBackPress, usePage } from '@/kit/pages'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { DEvent, TitleContent } from '@/model/events'
import { isClass } from '@/model/objects'
import { readRich, writeRich, type RichItem } from '@/model/richText'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { noteFiles } from './noteFiles'

const { uiService, viewService } = $utils

/** What the page asks of its editor and its files when it ends. */
interface Parts {
  text(): RichItem | undefined
  saveFiles(content: TitleContent): Promise<unknown>
  dropFiles(): unknown
}
interface Given {
  queryAction?: string
  saveAction?: string
  devent?: DEvent
}

/**
 * Edits the text of an event, with its title, or of any other record that has a text and files. The opener's record
 * changes only once everything is saved.
 */
export function useTextEditor(parts: () => Parts) {
  const page = usePage()
  const info = uiService.getPageInfo(page.options)
  const object = (info?.object ?? {}) as unknown as DEvent & TitleContent
  const {
    queryAction = 'apps/durationevent/querySubEventDetail',
    saveAction = 'apps/durationevent/saveEventContent',
    devent,
  } = (info?.vars ?? {}) as Given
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

  async function save() {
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

  async function confirm() {
    if (state.uploading) return toast('有附件正在上传或上传出错，请检查')
    if (isEvent && !title.value.trim()) return toast('请输入标题')
    if (state.changed) {
      showLoading('保存中...', { mask: true })
      try {
        await save()
        hideLoading()
      } catch (error) {
        hideLoading()
        return showFailure(error, '保存失败')
      }
      state.changed = false
    }
    viewService.emitOfDialog(page, 'confirm', object)
    await uiService.closeDialog(page)
  }

  async function abort() {
    parts().dropFiles()
    state.changed = false
    viewService.emitOfDialog(page, 'cancel')
    await uiService.closeDialog(page)
  }

  async function askToLeave() {
    const { uploading } = state
    const { confirm: stays, dismissed } = await modal({
      title: '询问',
      content: uploading ? '有附件正在上传，是否放弃?' : '内容有修改，是否保存？',
      confirmText: uploading ? '继续上传' : '保存',
      cancelText: '放弃',
    })
    if (dismissed || (stays && uploading)) return
    await (stays ? confirm() : abort())
  }

  onBackPress(({ from }) => {
    if (from !== 'backbutton' || !state.changed) return false
    void askToLeave()
    return true
  })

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
    confirm,
    change: () => void (state.changed = true),
  }
}
