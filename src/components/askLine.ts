import { currentPage, type PageHandle } from '@/kit/pages'
import { modal, type ModalOptions } from '@/kit/voices'
import { $utils } from '@/services'

export interface Line {
  title: string
  value?: string
  placeholder?: string
  maxLength?: number
  /** a tap beside the editor keeps what was typed, as 确定 does */
  keepsTyped?: boolean
}

const container = 'popupLineContainer'

/** A question with a field to write in. Rejects when dismissed. */
export async function askText(question: ModalOptions): Promise<string> {
  const { confirm, text = '' } = await modal({ ...question, editable: true })
  return confirm ? text : Promise.reject()
}

/** Asks for one line in the page's line editor, or in a question where the page has none. Rejects when dismissed. */
export async function askLine(line: Line, sender: PageHandle | null | undefined = currentPage()): Promise<string> {
  const vars = { value: '', ...line }
  if (!sender?.popups.has(container)) {
    const { title, value: content, placeholder } = vars
    return askText({ title, content, placeholder })
  }
  return new Promise((confirmed, left) => {
    const view = { viewPath: 'apps/durationevent/cards/CrdPopLineEditor', container } as const
    // what was refused before and is offered again doesn't keep anybody here
    const isTyped = () => !!vars.value.trim() && vars.value !== line.value
    const close = ({ result }: { result?: string } = {}) =>
      line.keepsTyped && result === 'close' && isTyped() ? confirmed(vars.value) : left()
    const events = { confirm: () => confirmed(vars.value), close }
    $utils.viewService.popupCard(sender, view, { vars, events })
  })
}
