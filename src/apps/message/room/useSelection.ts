import { computed, reactive, ref, type Ref } from 'vue'
import { onBackPress, usePage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { Message } from '@/model/messages'
import { showFailure } from '@/services/failure'
import { forwardMessage } from './actions'
import { stateOf } from './messageTexts'

/** Secrets stay where they were told. */
export const canForward = (message: Message) => !message.isPrivate && !stateOf(message)

/** Messages that the user ticks to do something with all of them. */
export function useSelection(messages: Readonly<Ref<Message[]>>) {
  const page = usePage()
  const isSelecting = ref(false)
  const ticked = reactive(new Set<string>())
  /** without what was recalled since */
  const selected = computed(() => messages.value.filter(one => ticked.has(one.idCode) && canForward(one)))

  function start({ idCode }: Message) {
    isSelecting.value = true
    ticked.add(idCode)
  }
  const toggle = ({ idCode }: Message) => void (ticked.delete(idCode) || ticked.add(idCode))
  function stop() {
    isSelecting.value = false
    ticked.clear()
  }
  onBackPress(({ from }) => {
    if (!isSelecting.value || from !== 'backbutton') return false
    stop()
    return true
  })

  /** Whoever leaves the list of rooms goes on choosing. */
  const forward = (chosen: Message[]) =>
    forwardMessage({ sender: page, vars: { messages: chosen } }).then(stop, showFailure)
  const forwardSelected = () => (selected.value.length ? forward(selected.value) : toast('请先选择'))

  return { isSelecting, selected, start, toggle, stop, forward, forwardSelected }
}
