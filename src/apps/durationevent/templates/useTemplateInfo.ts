import { reactive, ref, shallowRef } from 'vue'
import { askIfUnsaved } from '@/components/mayDiscard'
import { underMark } from '@/components/page/underMark'
import type { Content } from '@/components/rich/useQuill'
import { onBackPress } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { Attachment } from '@/model/events'
import { readRich, writeRich, type RichItem } from '@/model/richText'
import { EditMode, getTemplate, setTemplate, type TemplateInfo, type TemplateWords } from '@/model/templates'
import { $utils } from '@/services'
import { useBegun, type WithFiles } from '@/services/begun'
import { useDialog } from '@/services/dialogs'
import { describeTemplate } from './dialogs'
import { mergedText, savingTogether } from '../texts/sharedText'

const { uiService } = $utils

/** What the page asks of its editor and its files when it saves. */
interface Parts {
  text(): RichItem | undefined
  isUploading(): boolean
  /** some that came or went since the last save */
  hasFiles(): boolean
  files(): Attachment[]
  saveFiles(): Promise<unknown>
  dropFiles(): unknown
}

/** Words that aren't saved, with those that they replace. */
type Begun = Record<'begun' | 'words', TemplateWords> & WithFiles

/** Shows what a workspace says about one of its templates. Who opens it says whether it may be changed. */
export function useTemplateInfo(parts: () => Parts) {
  const { page, given, tell } = useDialog(describeTemplate)
  const template = reactive<TemplateInfo>({ ...given.object })
  const mode = ref<number>(given.vars?.showMode ?? EditMode.show)
  const isEditing = ref(false)
  /** something in the editor isn't saved */
  const isWritten = ref(false)
  const title = ref('')
  const text = shallowRef<Content>()
  /** as the user found them, or last saved them */
  let begun: TemplateWords = {}
  let isChanged = false
  let saving: Promise<void> | undefined

  const wordsOf = ({ title, remark, attachments }: TemplateInfo): TemplateWords => ({ title, remark, attachments })
  function edit(left?: Begun) {
    begun = left && mode.value !== EditMode.add ? left.begun : wordsOf(template)
    const { title: named = '', remark } = left?.words ?? begun
    title.value = named
    text.value = readRich(remark)
    isWritten.value = !!left
    isEditing.value = true
  }

  /** Without a first save there is nothing to go back to. */
  async function cancel() {
    parts().dropFiles()
    isEditing.value = false
    if (mode.value === EditMode.add) await page.close()
  }

  async function save() {
    if (parts().isUploading()) return toast('附件未上传成功，请检查...')
    if (!title.value.trim()) return toast('请先输入模版标题')
    await (saving = write())
  }

  /** Each administrator of the workspace may write it, also at the same time. */
  const saveTogether = savingTogether()
  async function merge(mine: TemplateWords) {
    const { idCode } = template
    const now = await uiService.executeBffAction(getTemplate, { object: { idCode } }).then(
      ({ result }) => wordsOf(result),
      () => begun,
    )
    const asText = ({ remark, attachments }: TemplateWords) => ({ text: remark, attachments })
    const { text: remark, attachments } = await mergedText(asText(begun), asText(mine), asText(now))
    const title = mine.title === begun.title ? now.title : mine.title
    return async () => {
      const vars = { idCode, title, remark, attachments, _base: now }
      const { result } = await uiService.executeBffAction(setTemplate, { vars })
      Object.assign(template, result)
      begun = mine
    }
  }
  async function write() {
    const written = parts().text()
    const isFirst = mode.value === EditMode.add
    const isSaved = await underMark(
      async () => {
        const attachments = parts().files()
        const hasFiles = parts().hasFiles()
        const remark = written?.text.trim() ? writeRich(written) : written ? '' : template.remark
        const mine = { title: title.value.trim(), remark, attachments }
        await saveTogether(() => merge(mine))
        // words can be refused, and then the files are as they were
        if (hasFiles) {
          await parts().saveFiles()
          template.attachments = begun.attachments = parts().files()
        }
        isChanged = true
        isEditing.value = false
        mode.value = EditMode.change
      },
      '保存中...',
      '保存失败',
    )
    if (isSaved && isFirst) toast('已存为团队模版，在工作间的模版中发布后即可使用')
  }

  const isUnsaved = () => isEditing.value && (isWritten.value || parts().hasFiles())
  const isNew = mode.value === EditMode.add
  const place = isNew
    ? `new template ${given.tenant?.idCode ?? ''}`
    : mode.value
      ? `template ${template.idCode}`
      : undefined
  /** Files go with the page. */
  const { left, forget } = useBegun(
    'texts',
    () => place,
    (): Begun | undefined => {
      if (!isEditing.value || !isWritten.value) return undefined
      const written = parts().text()
      const words = { title: title.value, remark: written ? writeRich(written) : begun.remark }
      return { begun, words, hadFiles: parts().hasFiles() }
    },
  )

  onBackPress(() => {
    if (isChanged) tell({ data: template })
    return false
  })
  askIfUnsaved({ isUnsaved, forget })
  onBackPress(async () => {
    await saving
    return false
  })

  if (isNew || left) edit(left)

  return { template, mode, isEditing, isWritten, title, text, edit: () => edit(), cancel, save }
}
