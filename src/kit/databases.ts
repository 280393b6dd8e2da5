/**
 * Removes the databases of this device, each in a folder of its own, as soon as nobody has it open: another tab may, and
 * one from before the start is open nowhere. What is gone already, or can't be had, needs no removing.
 */
export async function dropDatabases() {
  const folder = (await navigator.storage.getDirectory()) as unknown as { keys(): AsyncIterable<string> }
  for await (const name of folder.keys())
    navigator.locks
      .request(name, () => (folder as unknown as FileSystemDirectoryHandle).removeEntry(name, { recursive: true }))
      .catch(() => undefined)
}
