import { bff } from './codes'
import type { ObjectLink } from './events'

export const URL_LINK = 'kelbo.base.objectLink.UrlLink'
export const VIDEO_LINK = 'kelbo.base.objectLink.VideoLink'

type NewLink = Pick<ObjectLink, 'src' | 'title' | 'remark' | 'thumbnail'>

export const addUrlLink = bff<{ object: NewLink }, { idCode: string; classCodes: string[] }>(
  'kelbo.base.settings.bff.objectLink.addUrlLink',
)
/** What the page at an address calls itself. Fails when nothing answers there. */
export const readPage = bff<{ url: string }, { title: string; icon: string }>(
  'kelbo.base.settings.bff.objectLink.readPage',
)
