import { onBeforeUnmount, ref } from 'vue'
import dayjs from 'dayjs'
import { onShow } from '@/kit/pages'

const MINUTE = 60_000
export const today = () => dayjs().format('YYYY-MM-DD')

/** Today's date. The app may stay open over midnight, or come back days later. */
export function useToday() {
  const day = ref(today())
  const look = () => void (day.value = today())
  onShow(look)
  const timer = setInterval(look, MINUTE)
  onBeforeUnmount(() => clearInterval(timer))
  return day
}
