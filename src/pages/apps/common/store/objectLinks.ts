import { hideLoading, showLoading } from '@/kit/voices'
import type { ObjectLink } from '@/model/events'
import { addUrlLink } from '@/model/objectLinks'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import { showFailure } from '@/services/failure'

const askLink = (vars: Partial<ObjectLink>) =>
  askDialog<ObjectLink>(
    { vars: { ...vars }, view: { viewPath: 'common/dialogs/DlgObjectLink_url', title: '网页链接' } },
    { size: 'middle' },
  )

/** A new link, which the caller adds to its holder's list. Rejects when the user gives up or the server refuses. */
export async function showAddUrlLink(): Promise<ObjectLink> {
  const object = await askLink({})
  showLoading('执行中...')
  try {
    const { result } = await $utils.uiService.executeBffAction(addUrlLink, { vars: { object } })
    hideLoading()
    return { ...object, ...result }
  } catch (error) {
    hideLoading()
    showFailure(error)
    return Promise.reject()
  }
}

export const showEditUrlLink = ({ vars }: { vars: ObjectLink }): Promise<ObjectLink> => askLink(vars)
