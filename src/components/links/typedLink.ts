import { toast } from '@/kit/voices'
import type { ObjectLink } from '@/model/events'
import { readPage } from '@/model/objectLinks'
import { beginningOf } from '@/model/signs'
import { $utils } from '@/services'
import { withLateMark } from '../page/lateMark'
import { isWebLink } from '../webLink'

export type TypedLink = Required<Pick<ObjectLink, 'src' | 'title' | 'remark' | 'thumbnail'>> & { idCode?: string }

/** No address holds a Chinese text's signs, which follow one without a blank. */
const END = /[\s，。、；：！？）】》」』”’…]/

/** The web address in a text that was pasted or typed; empty when there is none. */
export function addressIn(text: string, end = END): string {
  const from = text.search(/https?:\/\//i)
  const address = from < 0 ? '' : text.slice(from).split(end)[0]!
  // the bracket was open before
  return address.includes('(') ? address : address.replace(/\)$/, '')
}

export const MOST_TITLE = 200
export const MOST_REMARK = 2000
/** An article may have been pasted round the address, and the server refuses links that say so much. */
export const remarkOf = (typed: string) => beginningOf(typed, MOST_REMARK)

const hasScheme = (address: string) => /^https?:\/\//i.test(address)
const PATIENCE_MS = 3000
/** Which scheme answers is only known after a look, for which nobody waits long. */
export async function afterLook({ src }: TypedLink, look: () => unknown) {
  if (hasScheme(src.trim())) return
  await withLateMark(Promise.race([look(), new Promise(done => setTimeout(done, PATIENCE_MS))]), '', { mask: true })
}
/** An address that is put into a text has to lead somewhere, also when nobody has answered there. */
export const withScheme = (address: string) => (hasScheme(address) ? address : `http://${address}`)

const ask = (url: string) =>
  $utils.uiService.executeBffAction(readPage, { vars: { url } }).then(
    ({ result }) => result,
    () => undefined,
  )

/** Nobody has to look what it is called. */
export const isNamed = ({ idCode, title, src }: TypedLink) => !!idCode || (!!title && title !== src)

/** The link follows the address in it: the page there says what it is called. */
export function followAddress(link: TypedLink) {
  /** the address that was looked at last: the key and leaving the field both end its typing */
  let seen = isNamed(link) ? link.src : ''
  const titleOfRemark = () => beginningOf(link.remark.replace(link.src, '').trim(), MOST_TITLE)

  let looking: Promise<unknown> | undefined
  /** Ends when the page there has answered, also for whoever asks once more. */
  return () => {
    const typed = link.src.trim()
    if (typed !== seen) looking = look(typed)
    return looking
  }
  async function look(typed: string) {
    seen = typed
    if (!typed) return void Object.assign(link, { title: '', thumbnail: '' })
    const address = addressIn(typed) || typed
    if (address !== typed) Object.assign(link, { src: address, remark: remarkOf(typed) })
    if (!isWebLink(address)) return toast('不是合法的网址，请检查')
    seen = address
    const named = link.title
    const candidates = hasScheme(address) ? [address] : [`https://${address}`, `http://${address}`]
    for (const candidate of candidates) {
      const answer = await ask(candidate)
      if (seen !== address) return
      // the user writes on, and leaving the field asks for the new address
      if (link.src.trim() !== address) return void (seen = '')
      if (!answer) continue
      const { title, icon } = answer
      seen = candidate
      return void Object.assign(link, {
        src: candidate,
        // the user may have found a name himself meanwhile
        title: link.title !== named ? link.title : beginningOf(title, MOST_TITLE) || titleOfRemark() || named,
        thumbnail: icon || link.thumbnail,
      })
    }
    link.title ||= titleOfRemark()
  }
}

/** What is wrong with an address that somebody wants to keep. */
export function faultOf(address: string) {
  if (!address.trim()) return '网页地址不能为空'
  return isWebLink(address.trim()) ? '' : '不是合法的网址，请检查'
}
