import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import PdfWorker from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker'
import { watchSilence } from '@/kit/silence'
import { Failure } from '@/services/failure'

/** Rejects when the worker's own file can't be had, since nobody would ever answer. The next document gets a new one. */
function watchWorker() {
  const worker = (GlobalWorkerOptions.workerPort ??= new PdfWorker())
  return new Promise<never>((_, failed) =>
    worker.addEventListener('error', () => {
      GlobalWorkerOptions.workerPort = null
      failed(new Failure('请稍后再试'))
    }),
  )
}

/** Chinese texts without fonts of their own need the first, scanned pages the second. Each loads when a page needs it. */
const parts = import.meta.glob<string>(
  ['/node_modules/pdfjs-dist/cmaps/*.bcmap', '/node_modules/pdfjs-dist/wasm/*.wasm'],
  { query: '?url&no-inline', import: 'default', eager: true },
)
const partUrls = new Map(Object.entries(parts).map(([path, url]) => [path.split('/').at(-1), url]))

class Parts {
  async fetch({ filename }: { filename: string }) {
    const url = partUrls.get(filename)
    if (!url) throw new Error(`no ${filename}`)
    return new Uint8Array(await (await fetch(url)).arrayBuffer())
  }
}

/** Its pages load as they are asked for. */
export function openPdf(url: string) {
  const broken = watchWorker()
  const loading = getDocument({
    url,
    BinaryDataFactory: Parts,
    useWorkerFetch: false,
    cMapPacked: true,
    isEvalSupported: false,
    enableXfa: true,
  })
  const { signal, hear, stop } = watchSilence()
  loading.onProgress = hear
  const silent = new Promise<never>((_, failed) =>
    signal.addEventListener('abort', () => failed(new Failure('请稍后再试'))),
  )
  const opened = Promise.race([loading.promise, broken, silent]).finally(stop)
  return { loading, opened, stopWatching: stop }
}
