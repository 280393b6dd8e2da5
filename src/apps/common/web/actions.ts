import { navigateTo, type Handlers } from '@/kit/pages'
import { whileLoading } from '@/components/page/underMark'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { invitationIn } from '../codes/followCode'
import { applyShare } from '../codes/shareActions'

interface OpenLinkParams {
  vars: { link: string; title?: string }
  deventIdCode?: string
  readonly?: string | boolean
  isLandscape?: string | boolean
  /** `remove` deletes what the page shows, for a button in its bar */
  events?: Handlers
}

/** Its link would open the whole app once more inside itself. */
async function takeUp(s: string) {
  await whileLoading(() => applyShare({ object: { s } })).catch(error => {
    // the server's no has been said
    if (error instanceof Error) showFailure(error)
  })
  return true
}

/** Opens an address inside the app. The whole link, its own query included, is one parameter of the page. */
export async function openLink(params: OpenLinkParams): Promise<boolean> {
  $utils.qnLogs.log('openLink', params)
  const { vars, deventIdCode = '', readonly = 'false', isLandscape = 'false', events } = params
  const invitation = invitationIn(vars.link)
  if (invitation) return takeUp(invitation)
  try {
    await navigateTo({
      url: '/pages/apps/common/pages/FrmWebView',
      options: {
        url: vars.link,
        // what a foreign page calls itself can't be read
        title: vars.title,
        deventIdCode,
        readonly: String(readonly),
        isLandscape: String(isLandscape),
      },
      events,
    })
    return true
  } catch (error) {
    $utils.qnLogs.log('openLink error', error)
    throw error
  }
}
