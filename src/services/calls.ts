import type { QueryTemplate, ViewRecord } from '@/model/actions'
import type { BffCode, ResultOf, VarsOf } from '@/model/codes'
import { queryAction, type MenuQuestion } from '@/model/menus'
import { DC } from './dc'
import { serverGateway } from './gateway'
import { queryVars, toCondition, type CallParams } from './params'
import { unwrap, type Reply } from './reply'

type Callback = (failure: unknown, reply?: Reply) => unknown

async function execute<Result>(
  functionType: number,
  functionCode: string,
  params: CallParams = {},
): Promise<Reply<Result>> {
  const call = { subject: DC.getSubject(), tenant: params.tenant, object: params.object }
  return unwrap<Result>(await serverGateway.execute(functionType, functionCode, toCondition(params), call))
}

export function executeBffAction<C extends BffCode>(
  code: C,
  params?: CallParams<VarsOf<C>>,
): Promise<Reply<ResultOf<C>>>
export function executeBffAction(code: string, params?: CallParams): Promise<Reply>
export function executeBffAction(code: string, params?: CallParams) {
  return execute(DC.FunctionType.Bff, code, params)
}

export const executeBlAction = (code: string, params?: CallParams) => execute(DC.FunctionType.Bl, code, params)

async function ask<Row>(template: QueryTemplate, params: CallParams) {
  const condition = { ...toCondition(params), vars: queryVars(template, params) }
  return unwrap<Row[]>(await serverGateway.query(template.templateCode, condition))
}

export function query<Row = unknown>(
  template: QueryTemplate,
  params: CallParams = {},
  callback?: Callback,
): Promise<Reply<Row[]>> {
  const answer = ask<Row>(template, params)
  if (callback) answer.then(reply => callback(null, reply), callback)
  return answer
}

/** The actions of a group that the user may run on an object, in the server's order. */
export const askActions = (question: MenuQuestion, { object, view, vars }: CallParams & { view?: ViewRecord } = {}) =>
  executeBffAction(queryAction, { ...question, object, view, vars })
