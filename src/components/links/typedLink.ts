import { toast } from '@/kit/voices'
import type { ObjectLink } from '@/model/events'
import { readPage } from '@/model/objectLinks'
import { $utils } from '@/services'
import { isWebLink } from '../webLink'

export type TypedLink = Required<Pick<ObjectLink, 'src' | 'title' | 'remark' | 'thumbnail'>> & { idCode?: string }

/** The web address in a text that was pasted or typed; empty when there is none. */
export function addressIn(text: string, end = /[，\s]/): string {
  const from = text.search(/https?:\/\//i)
  return from < 0 ? '' : text.slice(from).split(end)[0]!
}

const hasScheme = (address: string) => /^https?:\/\//i.test(address)
/** An address that is put into a text has to lead somewhere, also when nobody has answered there. */
export const withScheme = (address: string) => (hasScheme(address) ? address : `http://${address}`)

const ask = (url: string) =>
  $utils.uiService.executeBffAction(readPage, { vars: { url } }).then(
    ({ result }) => result,
    () => undefined,
  )

/** The link follows the address in it: the page there says what it is called. */
export function followAddress(link: TypedLink) {
  /** the address that was looked at last: the key and leaving the field both end its typing */
  let seen = link.idCode ? link.src : ''
  const titleOfRemark = () => link.remark.replace(link.src, '').trim()

  return async function look() {
    const typed = link.src.trim()
    if (typed === seen) return
    seen = typed
    if (!typed) return void Object.assign(link, { title: '', thumbnail: '' })
    const address = addressIn(typed) || typed
    if (address !== typed) Object.assign(link, { src: address, remark: typed })
    if (!isWebLink(address)) return toast('不是合法的网址，请检查')
    seen = address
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
        title: title || titleOfRemark() || link.title,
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
