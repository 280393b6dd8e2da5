import type { TeamServer } from '../../teamServer'
import { inParts } from '../../turns'
import { inUse, nowhere } from './nowhere'
import { clearNowhere } from './remove'
import type { EventRow } from './tables'

/**
 * Lets things come about `nowhere`, in parts. Then `settle` brings them to their place, all in one step. What it leaves there
 * goes, and so does everything after a refusal.
 */
export async function growing<Made, Result>(
  server: TeamServer,
  makes: (place: EventRow) => Generator<void, Made>[],
  settle: (made: Made[]) => Result,
): Promise<() => Result> {
  const place = nowhere(server)
  inUse.add(place.idCode)
  const leave = () => {
    inUse.delete(place.idCode)
    void clearNowhere(server)
  }
  const made: Made[] = []
  try {
    for (const make of makes(place)) made.push(await inParts(server.db, make))
  } catch (error) {
    leave()
    throw error
  }
  return () => {
    try {
      return settle(made)
    } finally {
      leave()
    }
  }
}
