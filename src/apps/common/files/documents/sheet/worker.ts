import { serve } from '@/kit/worker'
import { readWorkbook } from './readWorkbook'

const work = { read: readWorkbook }
serve(work)
export type SheetWork = typeof work
