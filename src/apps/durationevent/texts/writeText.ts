import type { Content } from '@/components/rich/useQuill'
import type { PageHandle } from '@/kit/pages/types'
import type { DEvent } from '@/model/events'
import { readRich, writeRich, type RichItem } from '@/model/richText'
import { showFailure } from '@/services/failure'
import { askCard } from '../page/askCard'
import { storedText } from './storedText'

/** Lets the user write the text of an event over the page that he is on. What the server refuses stays offered. */
export async function writeText(sender: PageHandle, event: DEvent) {
  const stored = storedText({ object: event })
  const begun = await stored.beginPatiently()
  let content: Content = readRich(begun.text)
  for (;;) {
    const card = { sender, container: 'popupEditorContainer', object: { content }, vars: { title: '说明' } }
    const written = await askCard<RichItem | undefined>('CrdPopRichEditor', card as never)
    if (!written) return
    try {
      return await stored.save({ ...begun, text: writeRich(written) })
    } catch (error) {
      showFailure(error, '保存失败')
      content = written
    }
  }
}
