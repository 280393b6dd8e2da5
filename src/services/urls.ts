import { copiedParams, getPageInfo } from './pageInfo'

/**
 * Page parameters. As a text they travel in the single option `body`; between pages of this app they stay in memory, and
 * each reader gets a copy.
 */
export const objectToUrl = (pagePath: string, record: unknown) =>
  `${pagePath}?body=${encodeURIComponent(JSON.stringify(record ?? {}))}`

export function urlParamToObject<Params = Record<string, unknown>>(
  options?: Record<string, unknown> | null,
): Params | null {
  const info = getPageInfo(options)
  const body = info ? copiedParams(info) : options?.body
  if (!body) return null
  return (typeof body === 'string' ? JSON.parse(decodeURIComponent(body)) : body) as Params
}
