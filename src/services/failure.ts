import { toast } from '@/kit/voices'

/** What every refused or failed call rejects with. */
export class Failure extends Error {
  code?: string
  /** the request client has told the user already */
  shown?: boolean
  /** what stands on the server by now, where somebody else has changed it */
  now?: string

  constructor(message: string, more: Pick<Failure, 'code' | 'shown' | 'now'> = {}) {
    super(message)
    this.name = 'Failure'
    Object.assign(this, more)
  }
}

/** The server said no. It always adds a code; anything else means that it wasn't reached, whoever answered. */
export const isRefusal = (error: unknown) => error instanceof Failure && !!error.code

/**
 * The one place that turns a failure into a toast. What somebody gave up himself rejects without a reason, and he is told
 * nothing.
 */
export function showFailure(error: unknown, fallback = '操作失败') {
  if (!error || (error instanceof Failure && error.shown)) return
  const message = error instanceof Failure ? error.message : ''
  toast(message || fallback)
}
