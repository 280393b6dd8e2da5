import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { getTemplate } from '@/model/templates'
import { offerTemplate } from '@/event/offerTemplate'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { NamedObject } from './CrdAIMessageCard.vue'

const { DC, qnLogs, uiService } = $utils
const detail = { group: DC.GroupSovv.detailPage }

async function viewTemplate(sender: PageHandle, object: { idCode: string }) {
  const asked = uiService.executeBffAction(getTemplate, { object: { idCode: object.idCode } })
  const info = await asked.then(({ result }) => result).catch(error => qnLogs.log('viewTemplate', error))
  if (!info?.idCode) return toast('模版已失效，请联系相关人员')
  await offerTemplate(sender, info)
}

/** A project or template that an answer names. */
export const openNamed = (sender: PageHandle, { msgType, object }: NamedObject) =>
  (msgType === 'templates' ? viewTemplate(sender, object) : uiService.enterField(detail, { sender, object })).catch(
    error => showFailure(error),
  )
