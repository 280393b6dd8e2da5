import { bff } from './codes'
import type { ObjectLink } from './events'
import { isClass } from './objects'

export const URL_LINK = 'kelbo.base.objectLink.UrlLink'
export const VIDEO_LINK = 'kelbo.base.objectLink.VideoLink'

type NewLink = Pick<ObjectLink, 'src' | 'title' | 'remark' | 'thumbnail'>
type Added = { idCode: string; classCodes: string[] }

export const addUrlLink = bff<{ object: NewLink }, Added>('kelbo.base.settings.bff.objectLink.addUrlLink')
export const addVideoLink = bff<{ object: NewLink }, Added>('kelbo.base.settings.bff.objectLink.addVideoLink')
/** Its holder's list is saved with it. */
export const saveLink = bff<{ object: ObjectLink }>('kelbo.base.settings.bff.objectLink.save')
/** What the page at an address calls itself. Fails when nothing answers there. */
export const readPage = bff<{ url: string }, { title: string; icon: string }>(
  'kelbo.base.settings.bff.objectLink.readPage',
)

/** Whether pages of the app's origin may show an address inside themselves. Fails when nothing answers there. */
export const checkFraming = bff<{ url: string; origin: string }, boolean>(
  'kelbo.base.settings.bff.objectLink.checkFraming',
)

const isText = (value: unknown) => value == null || typeof value === 'string'
function isLink(given: unknown): given is ObjectLink {
  const { idCode, src, title, remark, thumbnail, classCodes } = Object(given) as Record<string, unknown>
  const isKind = classCodes == null || (Array.isArray(classCodes) && classCodes.every(isText))
  return typeof given === 'object' && !!given && isKind && [idCode, src, title, remark, thumbnail].every(isText)
}
/** The links in whatever somebody sent or stored. One that nobody can read would close the page that shows it. */
export const linksIn = (given: unknown): ObjectLink[] => (Array.isArray(given) ? given.filter(isLink) : [])

/** A list with a new link in its place: films stand together, before the web pages. */
export function withLink(links: ObjectLink[], added: ObjectLink): ObjectLink[] {
  const firstPage = isClass(added, VIDEO_LINK) ? links.findIndex(link => isClass(link, URL_LINK)) : -1
  const place = firstPage < 0 ? links.length : firstPage
  return [...links.slice(0, place), added, ...links.slice(place)]
}
