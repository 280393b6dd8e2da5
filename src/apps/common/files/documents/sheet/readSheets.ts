import { textOf } from '@/components/attachments/documents'
import { startWorker } from '@/kit/worker'
import { refuseLocked, Unseen } from '../unseen'
import { readCsv } from './csv'
import type { Sheet } from './sheets'
import SheetWorker from './worker?worker'
import type { SheetWork } from './worker'

export async function readSheets(kind: 'sheet' | 'csv', bytes: ArrayBuffer): Promise<Sheet[]> {
  if (kind === 'csv') return readCsv(textOf(bytes))
  refuseLocked(bytes, true)
  const { ask, end } = await startWorker<SheetWork>(() => new SheetWorker())
  return ask('read', bytes)
    .catch(error => {
      throw /password/i.test(error.message) ? new Unseen('打开此文档需要密码') : error
    })
    .finally(end)
}
