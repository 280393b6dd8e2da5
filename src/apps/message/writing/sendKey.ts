import { onEnter } from '@/kit/typing'

/** The keyboard's confirm key sends; with shift it begins a line, and a word that is still being put together stays. */
export const onSendKey = (send: () => unknown) => (event: KeyboardEvent) => {
  if (!event.shiftKey) onEnter(send)(event)
}
