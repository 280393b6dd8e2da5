import type { RichItem } from '@/model/richText'
import { formats, loadQuill } from './loadQuill'
import { readText, showText } from './quillText'

/** One text out of two that began as the same one, with what either has changed in it. */
export async function mergeRich(before: RichItem, mine: RichItem, theirs: RichItem): Promise<RichItem> {
  const Editor = await loadQuill()
  const quill = new Editor(document.createElement('div'), { theme: 'default', formats })
  const begun = showText(quill, before)
  const myChange = begun.diff(showText(quill, mine))
  const theirChange = begun.diff(showText(quill, theirs))
  quill.updateContents(theirChange.transform(myChange, true), 'api')
  return readText(quill)
}
