import { randomBytes, randomInt } from 'node:crypto'
import { CODE_IS_OVER } from '@/model/auth'
import { refuse } from './answers'

const LIFE = 10 * 60_000
const MAX_TRIES = 5
const MAX_CODES = 10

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
  send(account: string, purpose: string) {
    const now = Date.now()
    const recent = (this.times.get(account.toLowerCase()) ?? []).filter(time => time > now - LIFE)
    if (recent.length >= MAX_CODES) refuse('验证码发送过于频繁，请稍后再试')
    this.times.set(account.toLowerCase(), [...recent, now])
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.sent.set(`${purpose} ${account}`, { code, until: now + LIFE, tries: 0 })
    this.deliver(account, code)
  }

  /** The code stays valid until `use`, since a new account is checked once more when it registers. */
  check(account: string, purpose: string, code: string) {
    const sent = this.sent.get(`${purpose} ${account}`)
    if (!sent || sent.until < Date.now()) refuse('验证码已失效，请重新获取', CODE_IS_OVER)
    if (sent.tries >= MAX_TRIES) refuse('尝试次数过多，请重新获取验证码', CODE_IS_OVER)
    sent.tries++
    if (sent.code !== code) refuse('验证码错误')
    sent.tries = 0
  }

  use(account: string, purpose: string, code: string) {
    this.check(account, purpose, code)
    this.sent.delete(`${purpose} ${account}`)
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
