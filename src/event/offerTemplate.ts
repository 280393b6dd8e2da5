import { dispatch } from '@/apps/actions'
import type { Handlers, PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'

const { DC, uiService } = $utils
/** The pages on which the user agrees close first. */
const CLOSING_MS = 200

/** Shows what a workspace says about a template, else the template itself. */
export async function showTemplate(
  sender: PageHandle,
  templateInfo: TemplateInfo,
  { confirmText = '返 回', events = {} }: { confirmText?: string; events?: Handlers } = {},
) {
  const { publishVersion: template, remark } = templateInfo
  if (!template?.idCode) return toast('模板数据不合法')
  const vars = { confirmText, hideButton: false }
  const view = { viewPath: 'durationevent/dialogs/DlgShowTemplateInfo' }
  if (remark) uiService.showDialog(sender, {}, { sender, object: templateInfo, vars, view, events })
  else await uiService.enterField({ group: DC.GroupSovv.detailPage, events }, { sender, object: template, vars })
}

/** The same as an offer: whoever takes it gets a project made of it. */
export function offerTemplate(sender: PageHandle, templateInfo: TemplateInfo) {
  const template = templateInfo.publishVersion
  const begin = () => dispatch('apps/durationevent/newProjectByTemplate', { template, templateInfo })
  const events = { confirm: () => void setTimeout(begin, CLOSING_MS) }
  return showTemplate(sender, templateInfo, { confirmText: '应 用', events })
}
