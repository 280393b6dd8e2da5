import { toast } from '@/kit/voices'

/** What every refused or failed call rejects with. */
export class Failure extends Error {
  code?: string
  /** nobody answered, or not in the way the server answers: this is no refusal */
  unreachable?: boolean
  /** the request client has told the user already */
  shown?: boolean

  constructor(message: string, more: Pick<Failure, 'code' | 'unreachable' | 'shown'> = {}) {
    super(message)
    this.name = 'Failure'
    Object.assign(this, more)
  }
}

export const isUnreachable = (error: unknown) => error instanceof Failure && !!error.unreachable

/** The one place that turns a failure into a toast. */
export function showFailure(error: unknown, fallback = '操作失败') {
  if (error instanceof Failure && error.shown) return
  const message = error instanceof Failure ? error.message : ''
  toast(message || fallback)
}
