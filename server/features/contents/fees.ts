import { ContentClass } from '@/model/eventClasses'
import * as codes from '@/model/fees'
import { feeText, isPrecision, type FeeContent } from '@/model/fees'
import { answer, refuse, type Call } from '../../answers'
import { rewrittenParts, type Parts } from '../../rewritten'
import { contentStore } from './contentStore'
import { eventRow, inTemplate } from '../events/access'
import { addableKind } from '../events/adding'
import { contentForm } from '../events/kinds'
import type { ContentRow } from '../events/tables'

type StoredFee = Omit<FeeContent, 'idCode' | 'setting'>

const DEFAULTS = { total: 0, unit: '元', precision: 2 }

addableKind(
  ContentClass.Fee,
  { title: '费用', icon: 'ea08', viewPath: 'apps/finance/cards/CrdFeeContent', contentPosition: 2 },
  { order: 64, data: DEFAULTS },
)

const fees = contentStore<StoredFee>(ContentClass.Fee)

function feeFor({ server }: Pick<Call, 'server'>, stored: StoredFee, link: ContentRow): FeeContent {
  return { ...stored, idCode: link.content, setting: inTemplate(server, eventRow(server, link.event)!) }
}
contentForm(ContentClass.Fee, (stored, link, caller) => feeFor(caller, stored, link))

answer(codes.getFee, call => {
  const { stored, link } = fees.seen(call, call.object.idCode ? call.object : call.vars)
  return feeFor(call, stored, link)
})

const PARTS: Parts<typeof DEFAULTS> = [
  ['金额', 'total'],
  ['单位', 'unit'],
  ['小数位数', 'precision'],
]
answer(codes.setFee, call => {
  const { vars } = call
  const found = fees.open(call, vars)
  if (found.stored.readonly) refuse('此费用不能修改')
  const [total, precision] = [Number(vars.total), Number(vars.precision)]
  if (!Number.isFinite(total)) refuse('请输入正确的金额')
  if (!isPrecision(precision)) refuse('小数位数不正确')
  const wanted = { total, precision, unit: String(vars.unit ?? '') }
  const fee = rewrittenParts(found.stored, wanted, vars._base, PARTS)
  fees.save(call, found, { ...found.stored, ...fee, remark: vars._base ? feeText(fee) : String(vars.remark ?? '') })
})
