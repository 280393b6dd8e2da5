import { changeLinks, type LinksAction } from '@/components/links/changeLinks'
import { whileLoading } from '@/components/page/underMark'
import { writeNote } from '@/components/writeNote'
import type { ObjectLink } from '@/model/events'
import { addUrlLink, addVideoLink, saveLink, withLink } from '@/model/objectLinks'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import { editFilmLink, editPageLink } from './dialogs'

const kinds = {
  page: { dialog: editPageLink, add: addUrlLink },
  film: { dialog: editFilmLink, add: addVideoLink },
}
type Kind = keyof typeof kinds

interface AddParams {
  /** what the dialog begins with */
  vars?: Partial<ObjectLink>
  /** what the link will belong to */
  object: { idCode?: string; links?: ObjectLink[] }
  /** the action that saves all links of the object; without it the caller does that */
  saveAction?: LinksAction
}

/** The object has the new link once the server has taken it. Rejects when the user gives up. */
async function add(kind: Kind, { object, saveAction, vars = {} }: AddParams): Promise<ObjectLink> {
  const { dialog, add } = kinds[kind]
  let link: ObjectLink
  await writeNote<Partial<ObjectLink>>(vars, {
    ask: vars => answerOf(dialog, { vars }),
    save: typed =>
      whileLoading(async () => {
        const { result } = await $utils.uiService.executeBffAction(add, { vars: { object: typed } })
        link = { ...typed, ...result }
        await changeLinks(object, links => withLink(links, link), saveAction)
      }, '执行中...'),
  })
  return link!
}

export const showAddUrlLink = (params: AddParams): Promise<ObjectLink> => add('page', params)
export const showAddVideoLink = (params: AddParams): Promise<ObjectLink> => add('film', params)

/** Hands back the changed link, whose owner saves it among the others. */
const edit = (kind: Kind, { vars }: { vars: ObjectLink }): Promise<ObjectLink> =>
  writeNote(vars, {
    ask: async vars => ({ ...vars, ...(await answerOf(kinds[kind].dialog, { vars })) }),
    save: link =>
      whileLoading(() => $utils.uiService.executeBffAction(saveLink, { vars: { object: link } }), '执行中...'),
  })
export const showEditUrlLink = (params: { vars: ObjectLink }): Promise<ObjectLink> => edit('page', params)
export const showEditVideoLink = (params: { vars: ObjectLink }): Promise<ObjectLink> => edit('film', params)
