const clearers = new Set<() => void>()

/** Whoever keeps something of the signed-in user says here how to forget it. */
export const clearOnSignOut = (clear: () => void) => void clearers.add(clear)

export function clearEverythingOfTheUser() {
  for (const clear of clearers) clear()
}
