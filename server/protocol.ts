import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import {
  ErrorCodes,
  FieldName_result,
  FieldName_returnCode,
  FieldName_returnContent,
  RETURNCODE_SUCCESS,
  ResultStatus,
} from '../src/model/constants'
import { readSigned } from '../src/model/signing'
import { finish, once } from './answered'
import { answerOf, isFunctionCall, Refusal, refuse, type Call } from './answers'
import { sessionOf, userOfSession, type Session } from './sessions'
import type { TeamServer } from './teamServer'

type Body = Record<string, unknown>

/** Files come another way, so that no text is as long. It would all lie in memory. */
const MOST_BYTES = 32 * 1024 * 1024

const NOBODY: Session = {
  token: '',
  deviceId: '',
  userId: null,
  imPassword: null,
  ended: 0,
  opener: null,
  until: null,
}

interface Caller {
  token: string
  /** the same each time that the phone asks for one answer */
  id?: string
}

/** Runs an answer for whoever the token stands for. */
async function run(server: TeamServer, code: string, { token, id }: Caller, condition: unknown): Promise<unknown> {
  const found = answerOf(code)
  if (!found) refuse(`服务器不支持此操作：${code}`, 'unknownCode')
  const session = (token && sessionOf(server, token)) || NOBODY
  const user = userOfSession(server, session)
  if (!found.anybody && !user.idCode) refuse('登录已失效，请重新登录', ErrorCodes.ERROR_NOT_LOGGED_IN)
  const body = (condition ?? {}) as Body
  const call = {
    server,
    db: server.db,
    session,
    user,
    object: (body.object ?? {}) as Call['object'],
    vars: body.vars ?? {},
    tenant: body.tenant as Call['tenant'],
    body,
  }
  // a call that is refused half-way leaves nothing behind
  const work = () => found.handler(call as Call<never>)
  // what signs somebody in is a secret, and isn't kept
  if (!id || !user.idCode || found.anybody || code.startsWith('auth.'))
    return finish(server, await server.db.transaction(work))
  return once(server, user.idCode, id, work)
}

/** Every refusal is an ordinary answer with a readable message. Anything but 200 means that nobody was reached. */
function refusal(error: unknown, server: TeamServer): Body {
  if (error instanceof Refusal) {
    return { [FieldName_returnCode]: 'FAILED', [FieldName_returnContent]: { code: error.code, message: error.message } }
  }
  server.print(`! ${error instanceof Error ? error.stack : String(error)}`)
  throw error
}

async function reply(context: Context, server: TeamServer, work: (body: Body) => Promise<unknown>) {
  try {
    const sent = (await context.req.json().catch(() => null)) as Body | null
    const result = await work(sent ?? {})
    if (result instanceof Uint8Array) return context.body(new Uint8Array(result), 200, { 'Content-Type': 'image/jpeg' })
    return context.json({
      [FieldName_returnCode]: RETURNCODE_SUCCESS,
      [FieldName_returnContent]: { [FieldName_result]: result, status: ResultStatus.OK },
    })
  } catch (error) {
    try {
      return context.json(refusal(error, server))
    } catch {
      return context.json({ message: '服务器出错' }, 500 as ContentfulStatusCode)
    }
  }
}

/** Whoever still sends would lose the answer with the connection, so what he sends is taken and thrown away first. */
async function takeRest({ req }: Context) {
  const { body } = req.raw
  if (body && !body.locked) await body.pipeTo(new WritableStream()).catch(() => {})
}

export function api(server: TeamServer, signingText: string) {
  const routes = new Hono()
  // The packaged app calls from an origin of its own. Logins travel in a header, so no foreign page gets in by a cookie.
  routes.use(cors({ maxAge: 86_400 }))
  routes.use(
    bodyLimit({
      maxSize: MOST_BYTES,
      onError: async context => {
        await takeRest(context)
        return context.json(refusal(new Refusal('内容过大'), server))
      },
    }),
  )
  const callerOf = (context: Context): Caller => ({
    token: context.req.header('Sorvik-Token') ?? '',
    id: context.req.query('id'),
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
