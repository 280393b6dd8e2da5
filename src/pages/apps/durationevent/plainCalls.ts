import type { BffCode, QueryCode, ResultOf, VarsOf } from '@/model/codes'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

type Vars<C> = VarsOf<C> extends void ? unknown : VarsOf<C>

/** An action that hands its parameters to one server action and its reply back. */
export const plain =
  <C extends BffCode>(code: C) =>
  (params: CallParams<Vars<C>>): Promise<Reply<ResultOf<C>>> =>
    $utils.uiService.executeBffAction(code, params as CallParams<VarsOf<C>>)

/**
 * An action that copies the first row of a query into the object that it was given. Callers go on with their own
 * record, and get it back unchanged when there is nothing to copy: also as the reason of a rejection.
 */
export const queryInto =
  <Row>(templateCode: QueryCode<never, Row> | string, subject = true) =>
  async <Target extends object>({ object }: { object: Target }): Promise<Target & Partial<Row>> => {
    const params = { idCode: '$object.idCode', ...(subject && { subjectId: '$subject.idCode' }) }
    const reply = await $utils.uiService.query<Row>({ templateCode, params }, { object }).catch(() => null)
    if (!Array.isArray(reply?.result)) return Promise.reject(object)
    return $utils.forceAssignTo(object, reply.result[0] as object | undefined)
  }
