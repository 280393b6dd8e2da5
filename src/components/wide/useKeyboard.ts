import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { takeKeyboard } from '@/kit/inFront'

/** For what is open as long as it is mounted. */
export function useKeyboard(element: Readonly<Ref<HTMLElement | null>>) {
  const opener = document.activeElement
  let giveBack: (() => void) | undefined
  onMounted(() => (giveBack = takeKeyboard(element.value!, opener)))
  onBeforeUnmount(() => giveBack?.())
}
