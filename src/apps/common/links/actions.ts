import { changeLinks } from '@/components/links/changeLinks'
import { whileLoading } from '@/components/page/underMark'
import type { PageHandle } from '@/kit/pages'
import type { ObjectLink } from '@/model/events'
import { addUrlLink, addVideoLink, withLink } from '@/model/objectLinks'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import { showFailure } from '@/services/failure'

const kinds = {
  page: { viewPath: 'common/dialogs/DlgObjectLink_url', title: '网页链接', add: addUrlLink },
  film: { viewPath: 'common/dialogs/DlgObjectLink_video', title: '视频链接', add: addVideoLink },
}
type Kind = keyof typeof kinds

interface LinkParams {
  sender?: PageHandle | null
  /** what the dialog begins with */
  vars?: Partial<ObjectLink>
}
interface AddParams extends LinkParams {
  /** what the link will belong to */
  object: { idCode?: string; links?: ObjectLink[] }
  /** the store action that saves all links of the object; without it the caller does that */
  saveAction?: string
}

function askLink(kind: Kind, { sender, vars }: LinkParams) {
  const { viewPath, title } = kinds[kind]
  return askDialog<ObjectLink>({ sender, vars: { ...vars }, view: { viewPath, title } }, { size: 'middle' })
}

/** The object has the new link once the server has taken it. Rejects when the user gives up or the server refuses. */
async function add(kind: Kind, { object, saveAction, ...asked }: AddParams): Promise<ObjectLink> {
  const typed = await askLink(kind, asked)
  try {
    return await whileLoading(async () => {
      const { result } = await $utils.uiService.executeBffAction(kinds[kind].add, { vars: { object: typed } })
      const link = { ...typed, ...result }
      await changeLinks(object, links => withLink(links, link), saveAction)
      return link
    }, '执行中...')
  } catch (error) {
    showFailure(error)
    return Promise.reject()
  }
}

export const showAddUrlLink = (params: AddParams): Promise<ObjectLink> => add('page', params)
export const showAddVideoLink = (params: AddParams): Promise<ObjectLink> => add('film', params)

/** Hands back the changed link, which its owner saves. */
export const showEditUrlLink = (params: LinkParams): Promise<ObjectLink> => askLink('page', params)
export const showEditVideoLink = (params: LinkParams): Promise<ObjectLink> => askLink('film', params)
