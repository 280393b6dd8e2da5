import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import PdfWorker from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker'

GlobalWorkerOptions.workerPort = new PdfWorker()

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
export const openPdf = (url: string) =>
  getDocument({ url, BinaryDataFactory: Parts, useWorkerFetch: false, cMapPacked: true, isEvalSupported: false })
