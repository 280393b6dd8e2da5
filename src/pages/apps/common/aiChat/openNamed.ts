/*
 * Opens the project or template that an answer in the AI chat refers to. A project goes straight
 * to its detail page. A template is fetched first and shown either as a dialog with its
 * description or as the page of its published version; confirming there starts a new project from
 * it. Failures on the way to opening end in a message to the user.
 */
import { dispatch } from '@/app/actions'
import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { getTemplate, type TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { NamedObject } from './CrdAIMessageCard.vue'

const { DC, qnLogs, uiService } = $utils
const detail = { group: DC.GroupSovv.detailPage }
/** The page that was confirmed closes first. */
const CLOSING_MS = 200

async function viewTemplate(sender: PageHandle, object: { idCode: string }) {
  const asked = uiService.executeBffAction(getTemplate, { object: { idCode: object.idCode } })
  // A failed request is logged and then treated like a template that no longer exists, so both
  // lead to the same message.
  const info = await asked.then(({ result }) => result).catch(error => qnLogs.log('viewTemplate', error))
  if (!info?.idCode) return toast('模版已失效，请联系相关人员')
  const { publishVersion: template } = info as TemplateInfo & { publishVersion?: DEvent }
  const vars = { confirmText: '应 用', hideButton: false }
  // Runs only after confirmation, and after the delay in which the confirmed page closes.
  const apply = () => dispatch('apps/durationevent/newProjectByTemplate', { template, templateInfo: info as never })
  const events = { confirm: () => void setTimeout(apply, CLOSING_MS) }
  const view = { viewPath: 'durationevent/dialogs/DlgShowTemplateInfo' }
  // The description comes first where there is one. With neither a remark nor a published version,
  // nothing opens.
  if (info.remark) uiService.showDialog(sender, {}, { object: info, vars, view, events })
  else if (template) await uiService.enterField({ ...detail, events }, { sender, object: template, vars })
}

/** A project or template that an answer names. */
export const openNamed = (sender: PageHandle, { msgType, object }: NamedObject) =>
  (msgType === 'templates' ? viewTemplate(sender, object) : uiService.enterField(detail, { sender, object })).catch(
    error => showFailure(error),
  )
