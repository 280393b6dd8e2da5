import type { PageAddress } from '@/apps/views'
import type { TypedLink } from '@/components/links/typedLink'
import type { ObjectLink } from '@/model/events'
import { dialog } from '@/services/dialogs'

/** Each edits one kind of link, a new one or the given. */
const editLink = (viewPath: PageAddress, title: string) =>
  dialog<{ vars: Partial<ObjectLink> }, TypedLink>(viewPath, { size: 'middle', title })

export const editPageLink = editLink('common/dialogs/DlgObjectLink_url', '网页链接')
export const editFilmLink = editLink('common/dialogs/DlgObjectLink_video', '视频链接')
