import { modal } from '@/kit/voices'
import { showFailure } from '@/services/failure'

/** Asks for one line and saves it. What wasn't saved is offered again. */
export async function askText(title: string, placeholder: string, save: (text: string) => unknown, typed = '') {
  const { confirm, text = '' } = await modal({ title, placeholder, editable: true, content: typed })
  if (!confirm) return
  try {
    await save(text)
  } catch (error) {
    showFailure(error)
    await askText(title, placeholder, save, text)
  }
}
