import { clearOnSignOut } from './signOut'

const MAX_LINES = 2000
const SECRET_KEYS = /^(token|password|imPassword|captcha|imageCode|guestName|accessToken|verifyCode)$/i
const MASK = '***'
/** Of a long list the first ones tell enough: a workspace has thousands of members. */
const MOST_ITEMS = 20

const lines: string[] = []

/** Free text may hold an address with a token in its query, or a printed record. */
const maskText = (text: string) =>
  text
    .replace(/(\b[a-z][a-z\d+.-]*:\/\/[^\s?"']+)\?[^\s"']*/gi, `$1?${MASK}`)
    .replace(/((?:token|password|captcha|imageCode|guestName)["']?\s*[:=]\s*["']?)[^\s"',}&]+/gi, `$1${MASK}`)

function show(part: unknown): string {
  if (typeof part === 'string') return maskText(part)
  if (part instanceof Error) return maskText(part.message)
  if (part === null || typeof part !== 'object') return String(part)
  try {
    const seen = new Set<unknown>()
    return JSON.stringify(part, (key, value: unknown) => {
      if (SECRET_KEYS.test(key) && value) return MASK
      if (typeof value === 'string') return maskText(value)
      if (typeof value === 'object' && value !== null) {
        if (seen.has(value)) return '…'
        seen.add(value)
      }
      if (Array.isArray(value) && value.length > MOST_ITEMS)
        return [...value.slice(0, MOST_ITEMS), `… ${value.length} in all`]
      return value
    })
  } catch {
    return String(part)
  }
}

const pad = (n: number, width = 2) => String(n).padStart(width, '0')
const stamp = (now: Date) =>
  `${pad(now.getHours())}:${pad(now.getMinutes())}:${pad(now.getSeconds())}.${pad(now.getMilliseconds(), 3)}`

/**
 * The app's log, kept in memory for the log page, which the login page opens as well. It can be copied from there, so
 * secrets never enter it, and nobody finds what happened to the user before him.
 */
export const qnLogs = {
  log(...parts: unknown[]) {
    lines.push(`${stamp(new Date())} ${parts.map(show).join(' ')}`)
    if (lines.length > MAX_LINES) lines.splice(0, lines.length - MAX_LINES)
  },
  getLogs: () => [...lines],
}
clearOnSignOut(() => void (lines.length = 0))
