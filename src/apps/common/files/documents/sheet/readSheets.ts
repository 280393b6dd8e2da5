import { textOf } from '@/components/attachments/documents'
import { startWorker } from '@/kit/worker'
import { refuseLocked, Unseen } from '../unseen'
import { readCsv } from './csv'
import type { Sheet } from './sheets'
import SheetWorker from './worker?worker'
import type { SheetWork } from './worker'

/** Many programs call a text or a web page a workbook when they hand out what they have. */
function writtenIn(bytes: ArrayBuffer): string | undefined {
  const [first = 0, second = 0] = new Uint8Array(bytes, 0, Math.min(2, bytes.byteLength))
  // packed books, and those of the old kinds
  if (/^(80,75|208,207|9,[0248])$/.test(`${first},${second}`)) return undefined
  const text = textOf(bytes)
  return text.trim() && !text.includes('\0') ? text : undefined
}

export async function readSheets(kind: 'sheet' | 'csv', bytes: ArrayBuffer): Promise<Sheet[]> {
  if (kind === 'csv') return readCsv(textOf(bytes))
  refuseLocked(bytes, true)
  const text = writtenIn(bytes)
  if (text && !/<(table|(\w+:)?Workbook)\b/i.test(text)) return readCsv(text)
  const { ask, end } = await startWorker<SheetWork>(() => new SheetWorker())
  return ask('read', text ?? bytes)
    .catch(error => {
      throw /password/i.test(error.message) ? new Unseen('打开此文档需要密码') : error
    })
    .finally(end)
}
