import type Quill from 'quill'
import type { Delta } from 'quill'
import type { RichItem } from '@/model/richText'
import { $securityUtils } from '@/services/security'
import { drawnHtml } from './drawnHtml'

/** The editor's document, or else the HTML. Others may have put things into it that no page shows. */
function documentOf({ clipboard }: Quill, { delta, content = '' }: Partial<RichItem>) {
  if (!Array.isArray(delta?.ops)) return clipboard.convert({ html: $securityUtils.sanitize(content) })
  const ops = delta.ops.filter(({ insert }) => typeof insert === 'string' || !!(insert as { image?: unknown })?.image)
  return ops as unknown as Delta
}

/** Answers with the document as the editor has it. */
export function showText(quill: Quill, item: Partial<RichItem>): Delta {
  quill.setContents(documentOf(quill, item), 'api')
  return quill.getContents()
}

export function readText(quill: Quill): RichItem {
  const delta = { ops: quill.getContents().ops } as RichItem['delta']
  return { delta, content: drawnHtml(quill.getSemanticHTML()), text: quill.getText() }
}
