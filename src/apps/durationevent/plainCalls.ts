import type { BffCode, QueryCode, ResultOf } from '@/model/codes'
import { $utils } from '@/services'
import type { ParamsOf } from '@/services/params'
import type { Reply } from '@/services/reply'

/** An action that hands its parameters to one server action and its reply back. */
export const plain =
  <C extends BffCode<never>>(code: C) =>
  (params: ParamsOf<C>): Promise<Reply<ResultOf<C>>> =>
    $utils.uiService.executeBffAction(code, params)

/**
 * An action that copies the first row of a query into the object that it was given. Callers go on with their own
 * record, and get it back unchanged when there is nothing to copy: also as the reason of a rejection.
 */
export const queryInto =
  <Row>(templateCode: QueryCode<{ idCode: string; subjectId?: string }, Row>, subject = true) =>
  async <Target extends object>({
    object,
  }: {
    object: Target & { idCode: string }
  }): Promise<Target & Partial<Row>> => {
    const vars = { idCode: object.idCode, ...(subject && { subjectId: $utils.DC.getSubject().idCode }) }
    const reply = await $utils.uiService.query({ templateCode }, { object, vars }).catch(() => null)
    if (!Array.isArray(reply?.result)) return Promise.reject(object)
    return $utils.forceAssignTo(object, reply.result[0] as object | undefined)
  }
