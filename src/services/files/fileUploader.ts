import { shallowReactive } from 'vue'
import { onAppHide, onAppShow } from '@/kit/lifecycle'
import { holdUnsaved } from '@/kit/unsaved'
import { ErrorCodes } from '@/model/constants'
import type { Attachment } from '@/model/events'
import { removeFile, type UploadResult } from '@/model/files'
import { executeBffAction } from '../calls'
import { Failure, isRefusal } from '../failure'
import { FileService, type Upload } from './fileService'
import { clearOnSignOut } from '../signOut'
import { noteUnsent } from './unsentFiles'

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
    /** Somebody has taken a file away that wasn't stored yet. */
    onRemoved?(file: FileOnItsWay): unknown
    onFinish?(): unknown
  }
}

/**
 * What isn't stored yet, also when sending it has failed: it waits here until somebody sends it again or takes it away. An
 * editor's files are its own, since they go with it.
 */
const runs = shallowReactive(new Map<string, Run>())
const keyOf = (idCode = '', cached = false) => (cached ? `${idCode} edited` : idCode)
const runOf = ({ object, cached }: Run) => runs.get(keyOf(object.idCode, cached))
// whoever left their page relies on it
holdUnsaved(() => runs.size > 0)

const waits = ({ idCode, state }: FileOnItsWay) => !idCode && state === FileState.waiting

let isHidden = false
/** Phones end an app that is out of sight. Editors and messages tell by themselves what they have lost. */
function noteLeft() {
  const left = [...runs.values()].filter(({ cached, storeType }) => !cached && !storeType)
  const files = left.flatMap(({ attachments }) => attachments).filter(({ idCode }) => !idCode)
  noteUnsent(isHidden ? files.map(({ filename = '' }) => filename) : [])
}
function setHidden(hidden: boolean) {
  isHidden = hidden
  noteLeft()
}
let isWatching = false
function watchApp() {
  if (isWatching) return
  isWatching = true
  onAppHide(() => setHidden(true))
  onAppShow(() => setHidden(false))
}

/** Neither taken out of the list nor forgotten with it meanwhile. */
const isWanted = (run: Run, file: FileOnItsWay) => !!runOf(run)?.attachments.includes(file)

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
  const events = () => runOf(run)?.events ?? {}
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

/** The holder's list has those that arrived. */
function dropStored(key: string, run: Run) {
  run.attachments = run.attachments.filter(({ idCode }) => !idCode)
  if (!run.attachments.length) runs.delete(key)
}

let isWorking = false
/** One file at a time, in the order in which their holders came. */
async function work() {
  if (isWorking) return
  isWorking = true
  const next = () => [...runs].find(([, { attachments }]) => attachments.some(waits))
  for (let found; (found = next());) {
    const [key] = found
    for (let file; (file = runs.get(key)?.attachments.find(waits));) {
      await send(runs.get(key)!, file)
      if (isHidden) noteLeft()
    }
    const run = runs.get(key)
    if (!run) continue
    dropStored(key, run)
    run.events.onFinish?.()
  }
  isWorking = false
}

export const fileUploader = {
  /** Sends what isn't stored yet. A run of the same holder goes on with the new list. */
  addUploadContent(run: Run) {
    if (run.attachments.every(({ idCode }) => idCode)) return
    watchApp()
    runs.set(keyOf(run.object.idCode, run.cached), run)
    void work()
  },
  /** What a holder's page has sent and isn't stored yet: the very files that the queue writes into. */
  getUploadContent: (object?: { idCode?: string } | null) => runs.get(keyOf(object?.idCode)) ?? null,
  /** Forgets a holder's files that haven't been sent, or those of its editor. */
  removeUploadContent(idCode: string, cached = false) {
    runs.delete(keyOf(idCode, cached))
    stopUnwanted()
  },

  /** Takes a file out of the queue, or from the server. Rejects when the server refuses. */
  async removeUploadFile(
    { object, fileInfo }: { object: { idCode: string }; fileInfo: Partial<FileOnItsWay> },
    cached = false,
  ) {
    const key = keyOf(object.idCode, cached)
    const run = runs.get(key)
    if (run) {
      run.attachments = run.attachments.filter(file => file !== fileInfo)
      run.events.onRemoved?.(fileInfo as FileOnItsWay)
      if (!run.attachments.some(waits)) dropStored(key, run)
    }
    stopUnwanted()
    // one on its way is taken back as soon as it has arrived
    if (fileInfo.state === FileState.failed) await removeUnheard(fileInfo, cached)
    if (fileInfo.idCode && !cached) await removeStored({ idCode: fileInfo.idCode })
    return true
  },
}
