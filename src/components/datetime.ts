import dayjs, { type ManipulateType } from 'dayjs'

/** The hour wheel begins with 全天, so every hour stands one further down. */
export type Wheels = [hour: number, step: number]

const STEP = 5
const twoDigits = (value: number) => String(value).padStart(2, '0')

const wheelColumns = [
  ['全天', ...Array.from({ length: 24 }, (_, hour) => `${twoDigits(hour)}时`)],
  Array.from({ length: 60 / STEP }, (_, step) => `${twoDigits(step * STEP)}分`),
].map(texts => texts.map((text, value) => ({ text, value })))

/** Where a time of day is needed, there is no 全天. */
export const columnsFor = (needsTime: boolean) =>
  needsTime ? [wheelColumns[0]!.slice(1), wheelColumns[1]!] : wheelColumns

/** Minutes after midnight, where -1 is no time of day. Minutes between two steps belong to the earlier one. */
export const wheelsOf = (time: number): Wheels =>
  time < 0 ? [0, 0] : [Math.floor(time / 60) + 1, Math.floor((time % 60) / STEP)]

export const timeOf = ([hour, step]: Wheels) => (hour ? (hour - 1) * 60 + step * STEP : -1)

/** Where a wheel stands once it was turned; it doesn't go round. */
export function turned(wheels: Wheels, columns: { value: number }[][], wheel: number, steps: number): Wheels {
  const column = columns[wheel]!
  const at = column.findIndex(({ value }) => value === wheels[wheel])
  const next = column[Math.min(column.length - 1, Math.max(0, at + steps))]!.value
  return wheel ? [wheels[0], next] : [next, wheels[1]]
}

const dayKeys: Record<string, [number, ManipulateType]> = {
  ArrowLeft: [-1, 'day'],
  ArrowRight: [1, 'day'],
  ArrowUp: [-1, 'week'],
  ArrowDown: [1, 'week'],
  PageUp: [-1, 'month'],
  PageDown: [1, 'month'],
}
/** The day to which a key leads from another; nothing for other keys. */
export function dayByKey(day: string, key: string): string | undefined {
  const step = dayKeys[key]
  return (
    step &&
    dayjs(day)
      .add(...step)
      .format('YYYY-MM-DD')
  )
}
