import { device } from '@/kit/device'
import { storage } from '@/kit/storage'
import { checkLogin, getCaptcha, getToken, type LoginRecord } from '@/model/auth'
import type { FuncCode, ResultOf, Untyped, Varless } from '@/model/codes'
import { heard } from './attempts'
import { executeBffAction } from './calls'
import { DC } from './dc'
import { Failure } from './failure'
import { serverGateway, TOKEN_KEY } from './gateway'
import { toCondition, type CallParams, type ParamsOf } from './params'
import { unwrap } from './reply'

type Callback<Result = unknown> = (failure: { message?: string; code?: string } | null, reply?: Result) => unknown

const wantsBytes = (params: CallParams) =>
  (params.vars as { header?: { responseType?: string } } | undefined)?.header?.responseType === 'arraybuffer'

async function run<Result>(functionCode: string, params: CallParams = {}, quiet = false): Promise<Result> {
  const responseType = wantsBytes(params) ? 'arraybuffer' : 'json'
  const call = { subject: DC.getSubject(), tenant: params.tenant, object: params.object, responseType, quiet } as const
  const body = await serverGateway.execute(DC.FunctionType.Bl, functionCode, toCondition(params), call)
  if (body instanceof ArrayBuffer) return readBytes(body) as Result
  return unwrap<Result>(body).result
}

/**
 * Resolves with the function's bare result. The sign-in functions pass `login`; nothing here depends on it, since the
 * token stays the same when its session becomes the user's.
 */
function executeFunction<C extends FuncCode<never>>(
  reference: { functionCode: C },
  params: ParamsOf<C>,
  login?: boolean,
): Promise<ResultOf<C>>
function executeFunction<C extends FuncCode<never>>(reference: { functionCode: Varless<C> }): Promise<ResultOf<C>>
function executeFunction<S extends string>(
  reference: { functionCode?: Untyped<S> },
  params?: CallParams,
  login?: boolean,
): Promise<unknown>
async function executeFunction(reference: { functionCode?: string }, params?: CallParams) {
  if (!reference.functionCode) throw new Failure('没有找到命令')
  return run(reference.functionCode, params)
}

/** A refusal is JSON also where bytes were asked for. */
function readBytes(body: ArrayBuffer): ArrayBuffer {
  if (new Uint8Array(body)[0] !== '{'.charCodeAt(0)) return body
  unwrap(JSON.parse(new TextDecoder().decode(body)))
  return body
}

function keepToken(token: string) {
  DC.getSubject().token = token
  storage.set(TOKEN_KEY, token)
}

let asking: Promise<void> | undefined
/** raised when another server is asked from now on */
let turn = 0
/** the token of a session that the server hasn't ended yet */
let left = ''

/**
 * A fresh anonymous token. The old one leaves the storage before anything is sent, so that no later start can sign in
 * with it, and travels along once more: the server ends its session.
 */
async function freshToken() {
  left = storage.get<string>(TOKEN_KEY) || left
  storage.remove(TOKEN_KEY)
  DC.getSubject().token = ''
  const asked = turn
  const token = await run<string>(getToken, { vars: { deviceId: device.deviceId(), token: left } }, true)
  if (asked !== turn) return
  left = ''
  keepToken(token)
}

/** Runs server functions, and owns the login token. */
export const dataService = {
  getSubject: DC.getSubject,

  /** Callers rarely wait for it; two calls at once leave one valid token. */
  getToken(): Promise<void> {
    if (asking) return asking
    const mine = freshToken().finally(() => {
      if (asking === mine) asking = undefined
    })
    return (asking = mine)
  },

  /** Before the address of the server changes: the next one mustn't hear this one's token, nor wait for its answer. */
  leaveServer() {
    turn++
    asking = undefined
    left = ''
    storage.remove(TOKEN_KEY)
    DC.getSubject().token = ''
  },

  /** At the start, which knows what to do without an answer. Until it has one, no push comes. */
  checkLogin: (): Promise<LoginRecord> => heard(() => run<LoginRecord>(checkLogin, {}, true)),
  checkAuth: (): Promise<LoginRecord> => run<LoginRecord>(checkLogin),

  /** Has a code sent to a phone number or an e-mail address. */
  async getCaptcha(phone: string, imageCode: string, purpose: string, callback?: Callback) {
    const failure = await run(getCaptcha, { vars: { phone, imageCode, purpose } }).then(
      () => null,
      (error: Failure) => error,
    )
    callback?.(failure)
  },

  executeFunction,

  /** What a server-defined view names instead of a function. */
  execActivity: async <S extends string>(
    activityCode: Untyped<S>,
    object?: CallParams['object'],
    vars?: unknown,
  ): Promise<unknown> => (await executeBffAction(activityCode as string, { object, vars })).result,
  isArray: Array.isArray,
}
