import type { Call } from '../../answers'
import { pageOf } from '../../paging'
import { breaks } from '../../turns'
import { eventRows, Role, roleIn } from './access'
import type { EventRow } from './tables'

const PART = 100

/**
 * One page of those of many events that the user may see. They are read in parts, as far as the page needs them, and others
 * have their answers in between.
 */
export async function seenPage(
  call: Call<{ from?: number; size?: number }>,
  events: { idCode: string }[],
  fits: (event: EventRow) => boolean = () => true,
) {
  const [size, from] = pageOf(call.vars)
  const [pause, found] = [breaks(), [] as EventRow[]]
  for (let start = 0; start < events.length && found.length < from + size; start += PART) {
    await pause()
    const part = events.slice(start, start + PART).map(({ idCode }) => idCode)
    found.push(...eventRows(call.server, part).filter(event => fits(event) && roleIn(call, event) > Role.none))
  }
  return found.slice(from, from + size)
}
