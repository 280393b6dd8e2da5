/** A browser may refuse storage altogether (blocked cookies); the app then remembers until it is closed. */
function inMemory(): Storage {
  const items = new Map<string, string>()
  return {
    get length() {
      return items.size
    },
    clear: () => items.clear(),
    getItem: key => items.get(key) ?? null,
    key: index => [...items.keys()][index] ?? null,
    removeItem: key => void items.delete(key),
    setItem: (key, value) => void items.set(key, value),
  }
}

function openStorage(): Storage {
  try {
    return globalThis.localStorage ?? inMemory()
  } catch {
    return inMemory()
  }
}

const items = openStorage()
/** What a full storage has no room for. */
const inExcess = inMemory()

function parse<T>(text: string | null): T | null {
  try {
    return text === null ? null : (JSON.parse(text) as T)
  } catch {
    return null
  }
}

/** Small values by key, kept on this device. Secrets belong into `@/kit/secrets`. */
export const storage = {
  get: <T>(key: string) => parse<T>(inExcess.getItem(key) ?? items.getItem(key)),
  /** False when the storage is full: then the value stays until the app is closed, and whoever sets it goes on. */
  set(key: string, value: unknown): boolean {
    inExcess.removeItem(key)
    if (value === undefined) items.removeItem(key)
    else {
      const text = JSON.stringify(value)
      try {
        items.setItem(key, text)
      } catch {
        inExcess.setItem(key, text)
        return false
      }
    }
    return true
  },
  remove(key: string) {
    inExcess.removeItem(key)
    items.removeItem(key)
  },
  keys: () => [
    ...new Set(
      [items, inExcess].flatMap(all => Array.from({ length: all.length }, (_, index) => all.key(index) ?? '')),
    ),
  ],

  /** Hears a change that another tab made; null when it removed the value. Returns what stops it. */
  onOtherTab<T>(key: string, changed: (value: T | null) => void): () => void {
    const hear = (event: StorageEvent) => {
      // a key of null: the other tab emptied the whole storage
      if (event.key === key || event.key === null) changed(parse<T>(event.newValue))
    }
    window.addEventListener('storage', hear)
    return () => window.removeEventListener('storage', hear)
  },
}
