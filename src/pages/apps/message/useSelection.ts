import { reactive, ref } from 'vue'
import { onBackPress } from '@/kit/pages'
import type { Message } from '@/model/messages'
import { stateOf } from './messageTexts'

/** Secrets stay where they were told. */
export const canForward = (message: Message) => !message.isPrivate && !stateOf(message)

/** Messages that the user ticks to do something with all of them. */
export function useSelection() {
  const isSelecting = ref(false)
  const selected = reactive(new Set<string>())

  function start({ idCode }: Message) {
    isSelecting.value = true
    selected.add(idCode)
  }
  const toggle = ({ idCode }: Message) => void (selected.delete(idCode) || selected.add(idCode))
  function stop() {
    isSelecting.value = false
    selected.clear()
  }
  onBackPress(({ from }) => {
    if (!isSelecting.value || from !== 'backbutton') return false
    stop()
    return true
  })

  return { isSelecting, selected, start, toggle, stop }
}
