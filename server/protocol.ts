import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { Hono, type Context } from 'hono'
import {
  ErrorCodes,
  FieldName_result,
  FieldName_returnCode,
  FieldName_returnContent,
  RETURNCODE_SUCCESS,
  ResultStatus,
} from '@/model/constants'
import { readSigned } from '@/model/signing'
import { finish, once } from './answered'
import { answerOf, isFunctionCall, Refusal, refuse, Undone, type Call } from './answers'
import { logFailure } from './failures'
import { plainJson } from './plainJson'
import { sessionOf, userOfSession, type Session } from './sessions'
import { checkPictures, checkSizes } from './sizes'
import type { TeamServer } from './teamServer'
import { resting } from './turns'
import { dropUnseen } from './unseen'

type Body = Record<string, unknown>

const NOBODY: Session = {
  token: '',
  deviceId: '',
  userId: null,
  imPassword: null,
  ended: 0,
  opener: null,
  until: null,
  ahead: 0,
}

interface Caller {
  token: string
  /** the same each time that the phone asks for one answer */
  id?: string
  /** the address that was called */
  asked?: string
}

const recordOf = (value: unknown) => (typeof value === 'object' && value !== null ? value : {}) as Body

export async function run(...asked: Parameters<typeof work>): Promise<unknown> {
  try {
    return await work(...asked)
  } catch (error) {
    if (error instanceof Undone) return error.answer
    throw error
  }
}

/** Runs an answer for whoever the token stands for. */
async function work(
  server: TeamServer,
  code: string,
  { token, id, asked = '' }: Caller,
  condition: unknown,
): Promise<unknown> {
  const found = answerOf(code)
  if (!found) refuse(`服务器不支持此操作：${code}`, 'unknownCode')
  const session = (token && sessionOf(server, token)) || NOBODY
  const user = userOfSession(server, session)
  if (!found.anybody && !user.idCode) refuse('登录已失效，请重新登录', ErrorCodes.ERROR_NOT_LOGGED_IN)
  checkSizes(condition)
  dropUnseen(condition)
  checkPictures(server.db, condition)
  const body = recordOf(condition)
  const call = {
    server,
    db: server.db,
    session,
    user,
    object: recordOf(body.object),
    vars: recordOf(body.vars),
    tenant: body.tenant as Call['tenant'],
    asked,
    body,
  }
  // a call that is refused half-way leaves nothing behind
  const answering = () => found.handler(call as Call<never>)
  // what signs somebody in is a secret, and isn't kept
  if (!id || !user.idCode || found.anybody || code.startsWith('auth.'))
    return finish(server, await server.db.transaction(answering))
  return once(server, user.idCode, id, answering)
}

/**
 * Every refusal is an ordinary answer with a readable message. Anything but 200 means that nobody was reached, and asks
 * to try again, which what nobody foresaw wouldn't survive either.
 */
export function refusal(error: unknown, server: TeamServer): Body {
  const { code, message, now } =
    error instanceof Refusal ? error : { code: 'failed', message: '操作失败，请检查内容后重试', now: undefined }
  if (!(error instanceof Refusal)) logFailure(server, '', error)
  return { [FieldName_returnCode]: 'FAILED', [FieldName_returnContent]: { code, message, now } }
}

const gz = promisify(gzip)
/** In bytes. Less fits into one packet anyway. */
const PACKED_FROM = 1400

/** Long lists say the same words over and over: packed, they take a tenth of the time on a phone's line. */
async function json(context: Context, body: Body) {
  const text = await resting(plainJson(body))
  const accepted = context.req.header('Accept-Encoding') ?? ''
  const isPacked = text.length > PACKED_FROM && /\bgzip\b/.test(accepted)
  return context.body(isPacked ? await gz(text) : text, 200, {
    'Content-Type': 'application/json',
    Vary: 'Accept-Encoding',
    ...(isPacked && { 'Content-Encoding': 'gzip' }),
  })
}

async function reply(context: Context, server: TeamServer, work: (body: Body) => Promise<unknown>) {
  try {
    const result = await work(recordOf(await context.req.json().catch(() => null)))
    if (result instanceof Uint8Array) return context.body(new Uint8Array(result), 200, { 'Content-Type': 'image/jpeg' })
    return await json(context, {
      [FieldName_returnCode]: RETURNCODE_SUCCESS,
      [FieldName_returnContent]: { [FieldName_result]: result, status: ResultStatus.OK },
    })
  } catch (error) {
    return context.json(refusal(error, server))
  }
}

export function api(server: TeamServer, signingText: string) {
  const routes = new Hono()
  const callerOf = (context: Context): Caller => ({
    token: context.req.header('Sorvik-Token') ?? '',
    id: context.req.query('id'),
    asked: context.req.url,
  })

  const signed = (context: Context) =>
    reply(context, server, async body => {
      const code = context.req.param('code')!
      const read = readSigned(signingText, code, body)
      if (!read) refuse('签名错误', 'badSignature')
      return run(server, code, callerOf(context), read.vars)
    })

  routes.post('/rest/pellory_de_bff/:version/query/:code', signed)
  routes.post('/rest/pellory_de_bff/:version/activity/exec/:code', signed)
  routes.post('/rest/ai/:version/root/execute/', context =>
    reply(context, server, async body => {
      // BFF actions are signed, so they may not come in through this door
      if (!isFunctionCall(body) || /^(kelbo|morvane)\./.test(body.functionCode))
        refuse('服务器不支持此操作', 'unknownCode')
      return run(server, body.functionCode, callerOf(context), body.condition)
    }),
  )
  return routes
}
