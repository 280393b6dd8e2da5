import { dispatch } from '@/apps/actions'
import { navigateTo, type Handlers, type PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import type { TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'

const { objectToUrl, uiService } = $utils
/** The pages on which the user agrees close first. */
const CLOSING_MS = 200

interface Offer {
  confirmText?: string
  events?: Handlers
}

/** Whoever works on the template would find its editor on its own page. */
export const showVersion = (
  sender: PageHandle,
  object: Partial<DEvent>,
  { confirmText = '返 回', events = {} }: Offer = {},
) =>
  uiService.enterField(
    { view: { viewPath: 'durationevent/dialogs/DlgShowTemplate' }, events },
    { sender, object, vars: { confirmText, hideButton: false } },
  )

/** What is taken over there stands among the workspace's own. */
export const openMarket = (tenant: { idCode: string }, changed: () => unknown) =>
  navigateTo({
    url: objectToUrl('/pages/apps/durationevent/pages/FrmTemplateMarket', { tenant }),
    events: { changed },
  })

/** Shows what a workspace says about a template, else the template itself. */
export async function showTemplate(
  sender: PageHandle,
  templateInfo: TemplateInfo,
  { confirmText = '返 回', events = {} }: Offer = {},
) {
  const { publishVersion: template, remark } = templateInfo
  if (!template?.idCode) return toast('模板数据不合法')
  const vars = { confirmText, hideButton: false }
  const view = { viewPath: 'durationevent/dialogs/DlgShowTemplateInfo' } as const
  if (remark) uiService.showDialog(sender, {}, { sender, object: templateInfo, vars, view, events })
  else await showVersion(sender, template, { confirmText, events })
}

/** The same as an offer: whoever takes it gets a project made of it. */
export function offerTemplate(sender: PageHandle, templateInfo: TemplateInfo) {
  const template = templateInfo.publishVersion
  const begin = () => dispatch('apps/durationevent/newProjectByTemplate', { template, templateInfo })
  const events = { confirm: () => void setTimeout(begin, CLOSING_MS) }
  return showTemplate(sender, templateInfo, { confirmText: '应 用', events })
}
