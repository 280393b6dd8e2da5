import { dispatch } from '@/app/actions'
import type { PageHandle } from '@/kit/pages'
import type { TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'

const { DC, uiService } = $utils
/** The pages on which the user agrees close first. */
const CLOSING_MS = 200

/** Shows what a template is for, else the template itself. Whoever takes it gets a project made of it. */
export async function offerTemplate(sender: PageHandle, templateInfo: TemplateInfo) {
  const { publishVersion: template, remark } = templateInfo
  const begin = () => dispatch('apps/durationevent/newProjectByTemplate', { template, templateInfo })
  const events = { confirm: () => void setTimeout(begin, CLOSING_MS) }
  const vars = { confirmText: '应 用', hideButton: false }
  const view = { viewPath: 'durationevent/dialogs/DlgShowTemplateInfo' }
  if (remark) uiService.showDialog(sender, {}, { sender, object: templateInfo, vars, view, events })
  else if (template)
    await uiService.enterField({ group: DC.GroupSovv.detailPage, events }, { sender, object: template, vars })
}
