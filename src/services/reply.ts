import {
  ErrorCodes,
  FieldName_result,
  FieldName_returnCode,
  FieldName_returnContent,
  RETURNCODE_SUCCESS,
} from '@/model/constants'
import { publish } from './bus'
import { Failure } from './failure'

export interface Reply<Result = unknown> {
  result: Result
  status?: string
}

/** The tag on which a session's end is told that the server only lets us find out. */
export const SESSION_ENDED = 'auth.ended'

/**
 * Takes the server's envelope off: the payload, or the refusal as a failure. What was asked quietly ends no session: the
 * user learns of that by what he does himself.
 */
export function unwrap<Result>(body: unknown, quiet?: boolean): Reply<Result> {
  const envelope = (body ?? {}) as Record<string, unknown>
  const content = envelope[FieldName_returnContent]
  if (envelope[FieldName_returnCode] !== RETURNCODE_SUCCESS) {
    const { message, code, now } = { ...envelope, ...(content as object | undefined) } as Partial<Failure>
    if (code === ErrorCodes.ERROR_NOT_LOGGED_IN && !quiet) void publish(SESSION_ENDED, {})
    throw new Failure(message ?? '', { code, now })
  }
  if (Array.isArray(content)) return { result: content as Result }
  const { [FieldName_result]: result, status } = (content ?? {}) as Record<string, unknown>
  return { result: result as Result, status: status as string | undefined }
}
