import { dispatch } from '@/apps/actions'
import type { Content } from '@/components/rich/useQuill'
import type { PageHandle } from '@/kit/pages/types'
import type { DEvent } from '@/model/events'
import { readRich, writeRich, type RichItem } from '@/model/richText'
import { showFailure } from '@/services/failure'
import { askCard } from '../page/askCard'
import { mergedWords } from './sharedText'

/** Lets the user write the text of an event over the page that he is on. What the server refuses stays offered. */
export async function writeText(sender: PageHandle, event: DEvent) {
  const { idCode, classCodes } = event
  const readStored = async () => {
    const object: DEvent = { idCode, classCodes }
    return (await dispatch('apps/durationevent/querySubEventDetail', { object })).content?.text
  }
  const begun = await readStored()
  let content: Content = readRich(begun)
  for (;;) {
    const card = { sender, container: 'popupEditorContainer', object: { content }, vars: { title: '说明' } }
    const written = await askCard<RichItem | undefined>('CrdPopRichEditor', card as never)
    if (!written) return
    try {
      const text = await mergedWords(begun, writeRich(written), await readStored())
      const vars = { content: { text } }
      const { result } = await dispatch('apps/durationevent/saveEventContent', { object: event, vars })
      return void Object.assign(event, result)
    } catch (error) {
      showFailure(error, '保存失败')
      content = written
    }
  }
}
