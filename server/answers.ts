import { FunctionType } from '@/model/constants'
import type { CodeKind, Code, ResultOf, VarsOf } from '@/model/codes'
import type { UserRecord } from '@/model/objects'
import type { Session } from './sessions'
import type { TeamServer } from './teamServer'

/** What the user did wrong or may not do. It reaches the screen as it is, so it is written for people. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 'refused',
    /** what stands there by now, where somebody else has changed it */
    readonly now?: string,
  ) {
    super(message)
  }
}

export function refuse(message: string, code?: string, now?: string): never {
  throw new Refusal(message, code, now)
}

/** Undoes what a call has written, and answers it all the same. */
export class Undone extends Error {
  constructor(readonly answer: unknown) {
    super('undone')
  }
}

/** One call as its handler sees it. Who acts is told by the session and by nothing else. */
export interface Call<Vars = unknown> {
  server: TeamServer
  db: TeamServer['db']
  session: Session
  user: UserRecord
  /** what the caller says; look up whatever matters */
  object: { idCode?: string } & Record<string, unknown>
  vars: Vars
  tenant?: { idCode?: string }
  /** the address by which the caller has found the server */
  asked: string
  /** the caller's whole parameter record, for the few actions that read more of it */
  body: Record<string, unknown>
}

export type AnyCode = Code<CodeKind, never, unknown>
/** Who has to wait first answers what he then does, so that it is done as a whole like everything else. */
type Handler<C> = (call: Call<VarsOf<C>>) => ResultOf<C> | Promise<ResultOf<C> | (() => ResultOf<C>)>

interface Answer {
  handler: (call: Call<never>) => unknown
  /** also for a device on which nobody has signed in */
  anybody: boolean
}

const answers = new Map<string, Answer>()

const register = (anybody: boolean) => (code: string, handler: Answer['handler']) => {
  if (answers.has(code)) throw new Error(`Answered twice: ${code}`)
  answers.set(code, { handler, anybody })
}

/** Answers a code for signed-in users, with the types that the client uses for it. */
export const answer = register(false) as <C extends AnyCode>(code: C, handler: Handler<C>) => void
/** The same for calls that come before a login; `user.idCode` is empty then. */
export const answerAnybody = register(true) as typeof answer

export const answerOf = (code: string) => answers.get(code)
export const answerCodes = () => [...answers.keys()]

export const isFunctionCall = (
  body: Record<string, unknown>,
): body is { functionType: number; functionCode: string; condition: unknown } =>
  typeof body.functionCode === 'string' && Number(body.functionType) !== FunctionType.Bff
