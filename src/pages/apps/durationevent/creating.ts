import { currentPage } from '@/kit/pages'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { deleteEvent, saveEventContent } from '@/model/eventCodes'
import type { BffCode } from '@/model/codes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { isRefusal, type Failure } from '@/services/failure'
import type { CallParams } from '@/services/params'

/** Refusals are for the user. An error without a code is the app's own or the network's, which has shown itself. */
export function reportFailure(error: unknown) {
  hideLoading()
  if (isRefusal(error)) toast((error as Failure).message || '操作失败', { duration: 1500 })
  $utils.qnLogs.log('创建出错', error)
}

/** Runs a server call under the loading mark. */
export async function whileLoading<Result>(work: () => Promise<Result>, title?: string): Promise<Result> {
  showLoading(title)
  try {
    return await work()
  } finally {
    hideLoading()
  }
}

export const openEvent = (object: DEvent, sender = currentPage()) =>
  $utils.uiService.enterField({ group: $utils.DC.GroupSovv.detailPage }, { sender, object })

type Creating = BffCode<{ _tenant?: { idCode: string } }, DEvent>

export const create = (code: Creating, tenant?: { idCode: string }): Promise<DEvent> =>
  $utils.uiService
    .executeBffAction(code, { vars: tenant ? { _tenant: { idCode: tenant.idCode } } : {} })
    .then(({ result }) => result)

/** Asks for a name in the page's line editor, or in a question where the page has none. Rejects when dismissed. */
async function askName(value: string, sender = currentPage()): Promise<string> {
  const vars = { title: '新建', value, placeholder: '请输入标题' }
  const container = 'popupLineContainer'
  if (!sender?.popups.has(container)) {
    const { confirm, text = '' } = await modal({
      title: vars.title,
      content: value,
      editable: true,
      placeholder: vars.placeholder,
    })
    return confirm ? text : Promise.reject()
  }
  return new Promise((resolve, reject) => {
    const view = { viewPath: 'apps/durationevent/cards/CrdPopLineEditor', container }
    $utils.viewService.popupCard(sender, view, {
      vars,
      events: { confirm: () => resolve(vars.value), close: () => reject() },
    })
  })
}

async function createNamed(code: Creating, title: string, tenant?: { idCode: string }): Promise<DEvent> {
  const object = await create(code, tenant)
  try {
    const named = { object: { idCode: object.idCode }, vars: { title } }
    const { result } = await $utils.uiService.executeBffAction(saveEventContent, named)
    return result
  } catch (error) {
    // without its name nobody would know what it is
    await $utils.uiService.executeBffAction(deleteEvent, { object: { idCode: object.idCode } }).catch(() => undefined)
    throw error
  }
}

/** Makes an event of the name that the user enters. After a failure the name is offered again. */
export async function createWithName(
  code: Creating,
  { sender }: CallParams,
  tenant?: { idCode: string },
): Promise<DEvent> {
  hideLoading()
  for (let name = ''; ;) {
    name = (await askName(name, sender ?? undefined)).trim()
    if (!name) {
      toast('请输入标题')
      continue
    }
    try {
      return await whileLoading(() => createNamed(code, name, tenant))
    } catch (error) {
      reportFailure(error)
    }
  }
}
