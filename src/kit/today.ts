import { ref } from 'vue'
import dayjs from 'dayjs'
import { onAppShow } from './lifecycle'

const MINUTE = 60_000
const read = () => dayjs().format('YYYY-MM-DD')

/** Today's date. The app may stay open over midnight, or come back days later. */
export const today = ref(read())
const look = () => void (today.value = read())
if (typeof document !== 'undefined') {
  setInterval(look, MINUTE)
  onAppShow(look)
}
