import { randomBytes, randomInt } from 'node:crypto'
import { CODE_IS_OVER } from '@/model/auth'
import { refuse, type Call } from './answers'
import { tables, type Db } from './db'
import { ownDevice } from './sessions'
import { ShortLived } from './shortLived'
import { levelled } from './users'

/** Codes that strangers to an account have asked for since one was last used. */
tables(`
  CREATE TABLE IF NOT EXISTS codesInVain (
    account TEXT PRIMARY KEY, count INTEGER NOT NULL, at INTEGER NOT NULL
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS codesInVain_by_time ON codesInVain (at);
`)

const LIFE = 10 * 60_000
const MAX_TRIES = 5
const MAX_CODES = 10
const DAY = 24 * 60 * 60_000
/** No phone number and no mailbox is longer. */
export const LONGEST_ACCOUNT = 254

/**
 * Who gets a code, and for what. Requests and tries are counted by account, and apart from all others on a device of the
 * owner's own: strangers can't keep him out there.
 */
export function codeFor({ server, session }: Pick<Call, 'server' | 'session'>, typed: string, purpose: string) {
  const account = String(typed ?? '').slice(0, LONGEST_ACCOUNT)
  const known = ownDevice(server, account, session)
  const counted = `${levelled(account)} ${known}`
  const here = session.deviceId && `${purpose} ${levelled(account)} ${session.deviceId}`
  return { account, counted, isOwn: !!known, name: `${purpose} ${counted}`, here }
}
type CodeFor = ReturnType<typeof codeFor>

interface SentCode {
  code: string
  tries: number
  /** the phone may never have heard that it was right */
  isUsed?: boolean
}

/** Codes sent to phones and mailboxes, and the texts of image codes. They live in memory: a restart voids them. */
export class Codes {
  private readonly sent = new ShortLived<SentCode>(LIFE)
  private readonly times = new ShortLived<number[]>(LIFE)
  private readonly images = new ShortLived<string>(LIFE)
  private readonly scans = new ShortLived<string>(LIFE)

  constructor(
    private readonly db: Db,
    private readonly deliver: (account: string, code: string) => void,
  ) {}

  /** Whoever guesses for days gets fewer and fewer codes to guess at. */
  private countInVain(account: string) {
    const now = Date.now()
    this.db.run('DELETE FROM codesInVain WHERE at < ?', now - DAY)
    const { count = 0, at = 0 } =
      this.db.get<{ count: number; at: number }>('SELECT * FROM codesInVain WHERE account = ?', account) ?? {}
    const pause = count < MAX_CODES ? 0 : Math.min(LIFE * 2 ** (count - MAX_CODES), DAY)
    if (now < at + pause) return false
    this.db.insert('codesInVain', { account, count: count + 1, at: now }, 'replace')
    return true
  }

  /** A code counts for one account and one purpose; a new one replaces it. */
  send({ account, counted, isOwn, name, here }: CodeFor) {
    const now = Date.now()
    const recent = (this.times.get(counted) ?? []).filter(time => time > now - LIFE)
    if (recent.length >= MAX_CODES || !(isOwn || this.countInVain(counted))) refuse('验证码发送过于频繁，请稍后再试')
    this.times.set(counted, [...recent, now])
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.sent.delete(here)
    this.sent.set(name, { code, tries: 0 })
    this.deliver(account, code)
  }

  /** The code stays valid until `use`, since a new account is checked once more when it registers. */
  check({ name, here }: CodeFor, code: string) {
    const sent = this.sent.get(here) ?? this.sent.get(name)
    if (!sent) refuse('验证码已失效，请重新获取', CODE_IS_OVER)
    if (sent.tries >= MAX_TRIES) refuse('尝试次数过多，请重新获取验证码', CODE_IS_OVER)
    sent.tries++
    if (sent.code !== code) refuse('验证码错误')
    sent.tries = 0
  }

  /** From then on it counts for the device that used it alone, which asks again when the answer was lost. */
  use(asked: CodeFor, code: string) {
    this.check(asked, code)
    this.sent.delete(asked.name)
    if (asked.here) this.sent.set(asked.here, { code, tries: 0, isUsed: true })
    this.db.run('DELETE FROM codesInVain WHERE account = ?', asked.counted)
  }

  isUsedHere = ({ here }: CodeFor) => !!this.sent.get(here)?.isUsed

  /** One image code a device at a time. */
  setImage(token: string, text: string) {
    this.images.set(token, text)
  }

  useImage(token: string, typed: string) {
    const text = this.images.get(token)
    this.images.delete(token)
    if (!text || text.toLowerCase() !== typed.trim().toLowerCase()) refuse('图形码错误')
  }

  /** What a web page shows to be scanned. Its own token stays with it, since anybody may see the picture. */
  toScan(token: string) {
    const code = randomBytes(16).toString('hex')
    this.scans.set(code, token)
    return code
  }

  useScan(code: string) {
    const token = this.scans.get(code)
    this.scans.delete(code)
    return token ?? refuse('二维码已失效，请刷新后重新扫描')
  }

  /** For tests: what the picture shows. */
  imageOf = (token: string) => this.images.get(token)
}
