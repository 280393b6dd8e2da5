import { lookup, type LookupAddress } from 'node:dns'
import { request as askPlain, type IncomingMessage } from 'node:http'
import { request as askSecure } from 'node:https'
import { BlockList, isIP, type LookupFunction } from 'node:net'

/** Addresses inside the server's own network, which a user must not reach through it. */
const inside = new BlockList()
for (const [network, prefix] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['224.0.0.0', 3],
] as const)
  inside.addSubnet(network, prefix)
for (const [network, prefix] of [
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
  ['::ffff:0:0', 96],
] as const)
  inside.addSubnet(network, prefix, 'ipv6')

/** Tests read pages of their own machine. */
export const pageReader = { mayLeadInside: false }

const isInside = (address: string) =>
  !pageReader.mayLeadInside && inside.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4')

/** Looks at the very address that is then connected, so that a name can't lead elsewhere the second time. */
const outside: LookupFunction = (host, options, found) =>
  lookup(host, { ...options, all: true }, (error, addresses: LookupAddress[]) => {
    const inner = addresses?.some(({ address }) => isInside(address))
    if (error ?? inner) return found(error ?? new Error('内部地址'), '', 0)
    if (options.all) return (found as (error: null, addresses: LookupAddress[]) => void)(null, addresses)
    found(null, addresses[0]!.address, addresses[0]!.family)
  })

const MOST = 512_000
const PATIENCE = 10_000
/** for a page that comes sign by sign */
const LONGEST = 30_000
const REDIRECTS = 4

/** A page says how it is written in its head or in its answer's. Many Chinese ones aren't UTF-8. */
function textIn(page: Buffer, contentType = '') {
  const named = /charset=["']?([\w-]+)/i
  const [, charset = 'utf-8'] = named.exec(contentType) ?? named.exec(page.toString('latin1', 0, 4096)) ?? []
  try {
    return new TextDecoder(charset).decode(page)
  } catch {
    return page.toString()
  }
}

/** The answer of whatever stands at an address in the end. */
function ask(address: string, method: 'GET' | 'HEAD', redirects = REDIRECTS): Promise<IncomingMessage> {
  const url = new URL(address)
  const host = url.hostname.replace(/^\[|\]$/g, '')
  if (!/^https?:$/.test(url.protocol) || (isIP(host) && isInside(host))) return Promise.reject(new Error('不能访问'))
  const request = url.protocol === 'https:' ? askSecure : askPlain
  return new Promise((done, failed) => {
    const headers = { Accept: 'text/html' }
    const options = {
      method,
      lookup: outside,
      agent: false as const,
      headers,
      timeout: PATIENCE,
      signal: AbortSignal.timeout(LONGEST),
    }
    const call = request(url, options, answer => {
      const { location } = answer.headers
      if (!location || !redirects) return done(answer)
      answer.destroy()
      if (!URL.canParse(location, url)) return failed(new Error('不能访问'))
      ask(new URL(location, url).href, method, redirects - 1).then(done, failed)
    })
    call.on('timeout', () => call.destroy(new Error('没有回答'))).on('error', failed)
    call.end()
  })
}

/** The beginning of a web page, as text. */
export async function readPageText(address: string): Promise<string> {
  const answer = await ask(address, 'GET')
  return new Promise((done, failed) => {
    const parts: Buffer[] = []
    let size = 0
    const end = () => done(textIn(Buffer.concat(parts), answer.headers['content-type']))
    answer.on('data', (part: Buffer) => {
      parts.push(part)
      size += part.length
      if (size < MOST) return
      end()
      answer.destroy()
    })
    answer.on('end', end).on('error', failed)
  })
}

function isMeant(source: string, origin: string) {
  if (source === '*') return /^https?:/.test(origin)
  const [, scheme, host = ''] = /^(?:(\w+:)(?:\/\/)?)?([^/]*)/.exec(source) ?? []
  const { protocol, host: own } = new URL(origin)
  if (scheme && scheme !== protocol) return false
  return host.startsWith('*.') ? own.endsWith(host.slice(1)) : host === own || (!host && !!scheme)
}

/**
 * Whether a site lets another one show it inside its own pages. It is only asked for what it would answer, since some
 * addresses work once.
 */
export async function mayBeFramed(address: string, origin: string): Promise<boolean> {
  const answer = await ask(address, 'HEAD')
  answer.destroy()
  const { 'content-security-policy': policy = '', 'x-frame-options': option = '' } = answer.headers
  // what turns machines away may answer people otherwise
  if (answer.statusCode! >= 400) return true
  const rules = [...String(policy).matchAll(/frame-ancestors([^;,]*)/gi)]
  if (!rules.length) return !/deny|sameorigin/i.test(String(option))
  return rules.every(([, sources = '']) =>
    sources
      .trim()
      .toLowerCase()
      .split(/\s+/)
      .some(one => isMeant(one, origin)),
  )
}
