import { shallowReactive } from 'vue'
import { holdUnsaved } from '@/kit/unsaved'
import { ErrorCodes } from '@/model/constants'
import type { Attachment } from '@/model/events'
import { removeFile, type UploadResult } from '@/model/files'
import { executeBffAction } from '../calls'
import { Failure, isRefusal } from '../failure'
import { FileService, type Upload } from './fileService'
import { clearOnSignOut } from '../signOut'

export const FileState = { failed: -1, stored: 0, waiting: 1 } as const

/** A file on its way. The queue writes into it, so whoever shows it sees how far it has come. */
export interface FileOnItsWay extends Attachment {
  localUrl: string
  /** percent of a running transfer, else 0 */
  progress: number
  state: (typeof FileState)[keyof typeof FileState]
  upload?: Upload
}

interface Run {
  /** the files' holder */
  object: { idCode: string }
  attachments: FileOnItsWay[]
  /** the holder gets them only when its editor is saved */
  cached?: boolean
  /** files of a message */
  storeType?: number
  events: {
    onStart?(file: FileOnItsWay): unknown
    onSuccess?(file: FileOnItsWay, result: UploadResult): unknown
    onFail?(file: FileOnItsWay, error: unknown): unknown
    onFinish?(): unknown
  }
}

const runs = shallowReactive(new Map<string, Run>())
// whoever left their page relies on it
holdUnsaved(() => runs.size > 0)

const waits = ({ idCode, state }: FileOnItsWay) => !idCode && state === FileState.waiting
/** Neither taken out of the list nor forgotten with it meanwhile. */
const isWanted = ({ object }: Run, file: FileOnItsWay) => !!runs.get(object.idCode)?.attachments.includes(file)

/** the transfer that runs; `stop` ends it */
let running: { run: Run; file: FileOnItsWay; stop: AbortController } | undefined
/** Whoever gave up a large file doesn't have the others wait for it. */
function stopUnwanted() {
  if (running && !isWanted(running.run, running.file)) running.stop.abort()
}

clearOnSignOut(() => {
  runs.clear()
  stopUnwanted()
})

async function send(run: Run, file: FileOnItsWay) {
  const { filename = '', remark, localUrl } = file
  const { object, cached, storeType } = run
  const events = () => runs.get(object.idCode)?.events ?? {}
  const upload = (file.upload ??= {})
  const stop = new AbortController()
  running = { run, file, stop }
  file.progress = 1
  events().onStart?.(file)
  try {
    const result = await FileService.uploadToUrl({
      localUrl,
      upload,
      filename,
      remark,
      cached,
      storeType,
      content: { idCode: object.idCode },
      onProgress: ({ progress }) => progress > file.progress + 5 && (file.progress = progress),
      signal: stop.signal,
    })
    if (!isWanted(run, file)) return void removeStored(result, cached)
    // the picture on the screen stays, so that nothing flickers
    const { previewUrl = result.previewUrl } = file
    Object.assign(file, result, { previewUrl, progress: 0, state: FileState.stored })
    events().onSuccess?.(file, result)
  } catch (error) {
    if (stop.signal.aborted) return void removeUnheard(file, cached).catch(() => undefined)
    const isFull = error instanceof Failure && error.code === ErrorCodes.ERROR_NOT_ENOUGH_SPACE
    for (const failed of isFull ? run.attachments.filter(waits) : [file]) {
      Object.assign(failed, { progress: 0, state: FileState.failed })
      events().onFail?.(failed, error)
    }
  }
}

const removeStored = ({ idCode }: { idCode: string }, cached?: boolean) =>
  cached
    ? FileService.abortCache({ uploaded: [idCode], deleted: [] })
    : executeBffAction(removeFile, { vars: { object: { idCode } } })

/** The server may have taken it, though nobody heard. */
const removeUnheard = async ({ upload }: Partial<FileOnItsWay>, cached?: boolean) => {
  if (!upload?.isSent) return
  try {
    await removeStored(upload.begun!, cached)
  } catch (error) {
    if (!isRefusal(error)) throw error
  }
}

let isWorking = false
/** One file at a time, in the order in which their holders came. */
async function work() {
  if (isWorking) return
  isWorking = true
  for (const id of runs.keys()) {
    for (let file; (file = runs.get(id)?.attachments.find(waits));) await send(runs.get(id)!, file)
    const run = runs.get(id)
    runs.delete(id)
    run?.events.onFinish?.()
  }
  isWorking = false
}

export const fileUploader = {
  /** Sends what isn't stored yet. A run of the same holder goes on with the new list. */
  addUploadContent(run: Run): boolean {
    if (!run.attachments.some(waits)) return false
    runs.set(run.object.idCode, run)
    void work()
    return true
  },
  /** What is still going on for a holder: the very files that the queue writes into. */
  getUploadContent: (object?: { idCode?: string } | null) => runs.get(object?.idCode ?? '') ?? null,
  /** Forgets a holder's files that haven't been sent. */
  removeUploadContent(idCode: string) {
    runs.delete(idCode)
    stopUnwanted()
  },

  /** Takes a file out of the queue, or from the server. Rejects when the server refuses. */
  async removeUploadFile(
    { object, fileInfo }: { object: { idCode: string }; fileInfo: Partial<FileOnItsWay> },
    cached = false,
  ) {
    const run = runs.get(object.idCode)
    if (run) run.attachments = run.attachments.filter(file => file !== fileInfo)
    stopUnwanted()
    // one on its way is taken back as soon as it has arrived
    if (fileInfo.state === FileState.failed) await removeUnheard(fileInfo, cached)
    if (fileInfo.idCode && !cached) await removeStored({ idCode: fileInfo.idCode })
    return true
  },
}
