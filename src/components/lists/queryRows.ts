import type { QueryCode } from '@/model/codes'
import { $utils } from '@/services'

/** The rows that a query template answers. */
export async function queryRows<Vars, Row>(code: QueryCode<Vars, Row>, vars: Vars): Promise<Row[]> {
  const { result } = await $utils.uiService.query({ templateCode: code }, { vars })
  return result ?? []
}
