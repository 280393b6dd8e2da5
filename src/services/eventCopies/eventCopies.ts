import { inTime } from '@/kit/inTime'
import { clearOnSignOut } from '../signOut'

/**
 * Stored copies of events, by user and event, and how each was shown; the user's partners lie beside them. All are
 * records as they are: a phone would be busy for a second with the text of a long list. The login page loads this file
 * too, since signing out deletes them even when no event was opened since the start.
 */
const NAME = 'event-copies'
/** Another one drops what former versions of the app have stored in their own way: it is all on the server. */
const VERSION = 2
const STORE = 'copies'
const KEPT_FOR = 30 * 86_400_000

interface Copy {
  value: unknown
  savedAt: number
}

let opened: Promise<IDBDatabase | null> | undefined
/** Where the browser stores nothing, copies last until the app is closed. */
const memory = new Map<string, Copy>()

const answerOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

async function openDatabase(): Promise<IDBDatabase | null> {
  try {
    const request = indexedDB.open(NAME, VERSION)
    request.onupgradeneeded = () => {
      const { result } = request
      if (result.objectStoreNames.contains(STORE)) result.deleteObjectStore(STORE)
      result.createObjectStore(STORE).createIndex('savedAt', 'savedAt')
    }
    const database = await inTime(answerOf(request)).catch(error => {
      // one that opens later would be in the way of whoever deletes it
      request.onsuccess = () => request.result.close()
      throw error
    })
    // another tab signs out and deletes everything
    database.onversionchange = () => forget(database)
    dropOld(database)
    return database
  } catch {
    return null
  }
}

function dropOld(database: IDBDatabase) {
  const old = database.transaction(STORE, 'readwrite').objectStore(STORE).index('savedAt')
  old.openCursor(IDBKeyRange.upperBound(Date.now() - KEPT_FOR)).onsuccess = event => {
    const cursor = (event.target as IDBRequest<IDBCursorWithValue | null>).result
    cursor?.delete()
    cursor?.continue()
  }
}

function forget(database: IDBDatabase | null) {
  database?.close()
  opened = undefined
}

async function run<Result>(
  mode: IDBTransactionMode,
  act: (store: IDBObjectStore) => IDBRequest,
  otherwise: () => Result,
): Promise<Result> {
  const database = await (opened ??= openDatabase())
  if (!database) return otherwise()
  const answer = answerOf<Result>(act(database.transaction(STORE, mode).objectStore(STORE)))
  // a page waits for what it reads; a large copy may take its time to be written
  return mode === 'readonly' ? inTime(answer) : answer
}

export const eventCopies = {
  async get<Value>(key: string): Promise<Value | undefined> {
    const copy = await run<Copy | undefined>(
      'readonly',
      store => store.get(key),
      () => memory.get(key),
    )
    return copy?.value as Value | undefined
  },
  async set(key: string, value: unknown) {
    const copy = { value, savedAt: Date.now() }
    await run<void>(
      'readwrite',
      store => store.put(copy, key),
      () => void memory.set(key, copy),
    )
  },
  async remove(key: string) {
    await run<void>(
      'readwrite',
      store => store.delete(key),
      () => void memory.delete(key),
    )
  },
}

clearOnSignOut(() => {
  memory.clear()
  void opened?.then(forget)
  globalThis.indexedDB?.deleteDatabase(NAME)
})
