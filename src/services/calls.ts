import { readActionAhead } from '@/apps/actions'
import type { QueryTemplate, ViewRecord } from '@/model/actions'
import type { BffCode, Code, FuncCode, ResultOf, Untyped, Varless } from '@/model/codes'
import { queryAction, type MenuQuestion } from '@/model/menus'
import { DC } from './dc'
import { serverGateway } from './gateway'
import { queryVars, toCondition, type CallParams, type ParamsOf } from './params'
import { unwrap, type Reply } from './reply'

type Callback = (failure: unknown, reply?: Reply) => unknown

async function execute<Result>(
  functionType: number,
  functionCode: string,
  params: CallParams = {},
): Promise<Reply<Result>> {
  const call = { subject: DC.getSubject(), tenant: params.tenant, object: params.object, quiet: params.quiet }
  const reply = await serverGateway.execute(functionType, functionCode, toCondition(params), call)
  return unwrap<Result>(reply, params.quiet)
}

export function executeBffAction<C extends BffCode<never>>(code: C, params: ParamsOf<C>): Promise<Reply<ResultOf<C>>>
export function executeBffAction<C extends BffCode<never>>(code: Varless<C>): Promise<Reply<ResultOf<C>>>
export function executeBffAction<S extends string>(code: Untyped<S>, params?: CallParams): Promise<Reply>
export function executeBffAction(code: string, params?: CallParams) {
  return execute(DC.FunctionType.Bff, code, params)
}

export function executeBlAction<C extends FuncCode<never>>(code: C, params: ParamsOf<C>): Promise<Reply<ResultOf<C>>>
export function executeBlAction<C extends FuncCode<never>>(code: Varless<C>): Promise<Reply<ResultOf<C>>>
export function executeBlAction<S extends string>(code: Untyped<S>, params?: CallParams): Promise<Reply>
export function executeBlAction(code: string, params?: CallParams) {
  return execute(DC.FunctionType.Bl, code, params)
}

async function ask(template: QueryTemplate, params: CallParams) {
  const condition = { ...toCondition(params), vars: queryVars(template, params) }
  return unwrap<unknown[]>(await serverGateway.query(template.templateCode, condition, params.quiet), params.quiet)
}

/** A typed code takes its variables from the caller, a template of the server by the parameters that it names. */
export function query<C extends Code<'query', never, unknown>>(
  template: { templateCode: C; params?: undefined },
  params: ParamsOf<C>,
  callback?: Callback,
): Promise<Reply<ResultOf<C>>>
export function query<C extends Code<'query', never, unknown>>(template: {
  templateCode: Varless<C>
}): Promise<Reply<ResultOf<C>>>
export function query<S extends string>(
  template: QueryTemplate & { templateCode?: Untyped<S> },
  params?: CallParams,
  callback?: Callback,
): Promise<Reply<unknown[]>>
export function query(template: QueryTemplate, params: CallParams = {}, callback?: Callback) {
  const answer = ask(template, params)
  if (callback) answer.then(reply => callback(null, reply), callback)
  return answer
}

/** The actions of a group that the user may run on an object, in the server's order. */
export async function askActions(
  question: MenuQuestion,
  { object, view, vars }: CallParams & { view?: ViewRecord } = {},
) {
  const reply = await executeBffAction(queryAction, { ...question, object, view, vars })
  for (const { functionType, functionCode } of reply.result ?? [])
    if (functionCode && Number(functionType) === DC.FunctionType.Client) readActionAhead(functionCode)
  return reply
}
