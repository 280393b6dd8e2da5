import { modal } from '@/kit/voices'
import { showFailure } from '@/services/failure'

interface Field {
  /** the words that the field begins with */
  typed?: string
  maxLength?: number
}

/** Asks for one line and saves it. What wasn't saved is offered again. */
export async function askText(title: string, placeholder: string, save: (text: string) => unknown, field: Field = {}) {
  const { typed = '', maxLength } = field
  const { confirm, text = '' } = await modal({ title, placeholder, editable: true, content: typed, maxLength })
  if (!confirm) return
  try {
    await save(text)
  } catch (error) {
    showFailure(error)
    await askText(title, placeholder, save, { typed: text, maxLength })
  }
}
