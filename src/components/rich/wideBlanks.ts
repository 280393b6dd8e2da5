import type { Delta } from 'quill'
import Clipboard from 'quill/modules/clipboard'

/** 　 and its kin change into signs that no text has, and back. */
const FOR_PRIVATE_USE = 0xc000
const WIDE = /[\u2002\u2003\u3000]/g
const HIDDEN = /[\ue002\ue003\uf000]/g
const swap = (sign: string) => String.fromCharCode(sign.charCodeAt(0) ^ FOR_PRIVATE_USE)

/** Chinese paragraphs begin with wide blanks. The editor would take them for those between the lines of a page's source. */
export class KeepsWideBlanks extends Clipboard {
  protected override convertHTML(html: string): Delta {
    const text = super.convertHTML(html.replace(WIDE, swap))
    for (const op of text.ops) if (typeof op.insert === 'string') op.insert = op.insert.replace(HIDDEN, swap)
    return text
  }
}
