import { storage } from './storage'

/** What the app takes up on this device. */
export const usage = {
  /** the bytes of the small values, as browsers count them against their limit */
  settings: () =>
    storage.keys().reduce((bytes, key) => bytes + 2 * (key.length + JSON.stringify(storage.get(key)).length), 0),
  /** everything else that is kept: loaded files, databases; older systems don't say it */
  async cache(): Promise<number | undefined> {
    return (await navigator.storage?.estimate?.())?.usage
  },
  /** the entries of the app's own folder */
  async files(): Promise<FileSystemHandle[]> {
    const folder = (await navigator.storage.getDirectory()) as unknown as { values(): AsyncIterable<FileSystemHandle> }
    const entries: FileSystemHandle[] = []
    for await (const entry of folder.values()) entries.push(entry)
    return entries
  },
}
