import { onBeforeUnmount, ref } from 'vue'
import { onShow } from '@/kit/pages'
import { today } from './days'

const MINUTE = 60_000

/** Today's date. The app may stay open over midnight, or come back days later. */
export function useToday() {
  const day = ref(today())
  const look = () => void (day.value = today())
  onShow(look)
  const timer = setInterval(look, MINUTE)
  onBeforeUnmount(() => clearInterval(timer))
  return day
}
