import { randomBytes, randomInt } from 'node:crypto'
import { CODE_IS_OVER } from '@/model/auth'
import { refuse, type Call } from './answers'
import { ownDevice } from './sessions'
import { levelled } from './users'

const LIFE = 10 * 60_000
const MAX_TRIES = 5
const MAX_CODES = 10

/**
 * Who gets a code, and for what. Requests and tries are counted by account, and apart from all others on a device of the
 * owner's own: strangers can't keep him out there.
 */
export function codeFor({ server, session }: Pick<Call, 'server' | 'session'>, typed: string, purpose: string) {
  const account = String(typed ?? '')
  const counted = `${levelled(account)} ${ownDevice(server, account, session)}`
  return { account, counted, name: `${purpose} ${counted}` }
}
type CodeFor = ReturnType<typeof codeFor>

interface SentCode {
  code: string
  until: number
  tries: number
}

/** Codes sent to phones and mailboxes, and the texts of image codes. They live in memory: a restart voids them. */
export class Codes {
  private readonly sent = new Map<string, SentCode>()
  private readonly times = new Map<string, number[]>()
  private readonly images = new Map<string, string>()
  private readonly scans = new Map<string, { token: string; until: number }>()

  constructor(private readonly deliver: (account: string, code: string) => void) {}

  /** A code counts for one account and one purpose; a new one replaces it. */
  send({ account, counted, name }: CodeFor) {
    const now = Date.now()
    const recent = (this.times.get(counted) ?? []).filter(time => time > now - LIFE)
    if (recent.length >= MAX_CODES) refuse('验证码发送过于频繁，请稍后再试')
    this.times.set(counted, [...recent, now])
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.sent.set(name, { code, until: now + LIFE, tries: 0 })
    this.deliver(account, code)
  }

  /** The code stays valid until `use`, since a new account is checked once more when it registers. */
  check({ name }: CodeFor, code: string) {
    const sent = this.sent.get(name)
    if (!sent || sent.until < Date.now()) refuse('验证码已失效，请重新获取', CODE_IS_OVER)
    if (sent.tries >= MAX_TRIES) refuse('尝试次数过多，请重新获取验证码', CODE_IS_OVER)
    sent.tries++
    if (sent.code !== code) refuse('验证码错误')
    sent.tries = 0
  }

  use(asked: CodeFor, code: string) {
    this.check(asked, code)
    this.sent.delete(asked.name)
  }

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
    this.scans.set(code, { token, until: Date.now() + LIFE })
    return code
  }

  useScan(code: string) {
    const scan = this.scans.get(code)
    this.scans.delete(code)
    if (!scan || scan.until < Date.now()) refuse('二维码已失效，请刷新后重新扫描')
    return scan.token
  }

  /** For tests: what the picture shows. */
  imageOf = (token: string) => this.images.get(token)
}
