import { lookup, type LookupAddress } from 'node:dns'
import { get as getPlain } from 'node:http'
import { get as getSecure } from 'node:https'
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

/** The beginning of a web page, as text. */
export function readPageText(address: string, redirects = REDIRECTS): Promise<string> {
  const url = new URL(address)
  const host = url.hostname.replace(/^\[|\]$/g, '')
  if (!/^https?:$/.test(url.protocol) || (isIP(host) && isInside(host))) return Promise.reject(new Error('不能访问'))
  const get = url.protocol === 'https:' ? getSecure : getPlain
  return new Promise((done, failed) => {
    const options = { lookup: outside, agent: false as const, headers: { Accept: 'text/html' }, timeout: PATIENCE }
    const call = get(url, options, answer => {
      const { location } = answer.headers
      if (location && redirects) {
        answer.destroy()
        if (!URL.canParse(location, url)) return failed(new Error('不能访问'))
        return readPageText(new URL(location, url).href, redirects - 1).then(done, failed)
      }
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
    call.on('timeout', () => call.destroy(new Error('没有回答'))).on('error', failed)
  })
}
