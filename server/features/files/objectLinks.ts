import { isClass, newIdCode } from '@/model/objects'
import { addUrlLink, addVideoLink, checkFraming, readPage, saveLink, URL_LINK, VIDEO_LINK } from '@/model/objectLinks'
import { answer, refuse } from '../../answers'
import { mayBeFramed, readPageText } from '../../pageReader'

const LONGEST_ADDRESS = 2000

const addresses = { [URL_LINK]: /^(https?:\/\/)?[^\s:]+\.[^\s]+$/i, [VIDEO_LINK]: /^https?:\/\/\S+$/i }

function check(object: { src?: string } | undefined, kind: keyof typeof addresses) {
  const src = String(object?.src ?? '')
  // over a longer one the patterns would keep everybody waiting
  if (src.length > LONGEST_ADDRESS || !addresses[kind].test(src)) refuse('不是合法的网址，请检查')
}

/** The link gets its name here. It belongs to nothing until its holder's whole list is saved. */
const adding =
  (kind: keyof typeof addresses) =>
  ({ vars: { object } }: { vars: { object: { src?: string } } }) => {
    check(object, kind)
    return { idCode: newIdCode(kind), classCodes: [kind] }
  }
answer(addUrlLink, adding(URL_LINK))
answer(addVideoLink, adding(VIDEO_LINK))
answer(saveLink, ({ vars: { object } }) => check(object, isClass(object, VIDEO_LINK) ? VIDEO_LINK : URL_LINK))

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }
function signOf(all: string, name: string) {
  const code = name.startsWith('#') ? Number(name.replace(/^#x/i, '0x').replace('#', '')) : NaN
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : (entities[name] ?? all)
}

/** Patterns that stop at the next tag: over a page made for it, others would keep the whole server busy for minutes. */
const TITLE = /<title[^<>]*>([^<]*)<\/title>/
const LINK = /<link\b[^<>]*>/g

/** The first address behind the word "icon". */
function iconIn(tag: string) {
  const place = tag.indexOf('icon')
  return place < 0 ? undefined : /href=["']([^"']*)["']/.exec(tag.slice(place))?.[1]
}

const unreachable = () => refuse('网页无法访问', 'page.unreachable')
answer(checkFraming, ({ vars: { url, origin } }) => mayBeFramed(url, origin).catch(unreachable))
answer(readPage, async ({ vars }) => {
  const page = await readPageText(vars.url).catch(unreachable)
  const title = TITLE.exec(page)?.[1] ?? ''
  const icon = (page.match(LINK) ?? []).map(iconIn).find(Boolean)?.split('?')[0]!.trim()
  return {
    title: title.replace(/&(#?\w+);/g, signOf).trim(),
    icon: icon && URL.canParse(icon, vars.url) ? new URL(icon, vars.url).href : '',
  }
})
