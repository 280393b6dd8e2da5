const clearers = new Set<() => void>()

/** Whoever keeps something of the signed-in user says here how to forget it. Returns what stops it. */
export function clearOnSignOut(clear: () => void) {
  clearers.add(clear)
  return () => void clearers.delete(clear)
}

export function clearEverythingOfTheUser() {
  for (const clear of clearers)
    try {
      clear()
    } catch (error) {
      // a browser that refuses its storage keeps nobody signed in
      console.error(error)
    }
}
