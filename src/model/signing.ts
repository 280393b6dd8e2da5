import { md5 } from 'js-md5'

/** The signed form of a call's variables: what travels as the body of queries and BFF actions. */
interface SignedVars {
  u: Record<string, never>
  a: string
  s: string
  t: string
  v: string
  vars?: unknown
}

const toBase64 = (text: string) => btoa(text)

/** `signingText` is held by client and server alike; it proves that the variables were not changed on the way. */
const digest = (signingText: string, code: string, signed: Pick<SignedVars, 't' | 's' | 'v'>) =>
  md5(signingText + signed.t + signed.s + code + signed.v)

export function signVars(
  signingText: string,
  code: string,
  subjectId: string,
  vars: unknown,
  now = Date.now(),
): SignedVars {
  const t = String(now)
  const s = toBase64(subjectId)
  const v = toBase64(encodeURIComponent(JSON.stringify(vars ?? {})))
  return { u: {}, a: digest(signingText, code, { t, s, v }), s, t, v }
}

/** The clear variables, or undefined when the signature doesn't fit. */
export function readSigned(
  signingText: string,
  code: string,
  signed: Partial<SignedVars>,
): { vars: unknown } | undefined {
  const { a, t, s, v } = signed
  if (typeof t !== 'string' || typeof s !== 'string' || typeof v !== 'string') return undefined
  if (a !== digest(signingText, code, { t, s, v })) return undefined
  return { vars: JSON.parse(decodeURIComponent(atob(v))) }
}
