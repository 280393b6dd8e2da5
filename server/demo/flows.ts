import { ContentClass, EventClass } from '@/model/eventClasses'
import { passStep } from '@/model/flows'
import { addContent, addEvent } from '../features/events/write'
import { actInStep } from '../features/templates/flows'
import { activeStep, beginFlow, logsOf } from '../features/templates/flowSteps'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId, workspaceId } from './people'
import { addChecks } from './projects'
import { addTemplateInfo } from './templates'

const title = '采购申请'
const approvers = ['陈思远', '周敏'].map(name => [personId(name)])
const tenant = workspaceId('山岚设计')

/** Purchases go through two people. One that somebody has asked for waits for the first of them. */
export function addFlows(server: TeamServer) {
  const template = addEvent(server, {
    idCode: demoId(EventClass.Template, title),
    purpose: EventClass.Template,
    title,
    tenant,
    creator: personId('周敏'),
    icon: '/static/imgs/covers/clipboard.svg',
    more: { text: '写明用途、数量和预算，两千元以上附上比价。', approvers },
  })
  addChecks(server, template, '提交前确认', [{ title: '已比较三家报价' }, { title: '库存里没有可用的' }])
  addContent(server, {
    event: template.idCode,
    kind: ContentClass.TimeSection,
    creator: template.creator,
    title: '送达时间',
  })
  addTemplateInfo(server, template, { remark: '办公用品和布展物料都走这个流程。', applied: 4 })

  const applicant = { idCode: personId('王雨桐') }
  const request = addEvent(server, {
    idCode: demoId(EventClass.Event, title),
    purpose: EventClass.FlowTask,
    title: '采购申请：展台射灯 12 套',
    tenant,
    creator: applicant.idCode,
    icon: template.icon,
    time: Date.now() - 20 * 3_600_000,
    more: { text: '秋季新品发布会的主展台用，预算 3,600 元。三家报价里“合光”最低，可在三天内送到。' },
  })
  addChecks(server, request, '提交前确认', [
    { title: '已比较三家报价', done: true },
    { title: '库存里没有可用的', done: true },
  ])
  beginFlow(server, request, approvers)
  for (const [name, remark] of [
    ['王雨桐', '周四前需要下单'],
    ['陈思远', '价格合适'],
  ] as const) {
    const [log] = logsOf(server, activeStep(server, request.idCode)!)
    actInStep({ server, user: { idCode: personId(name) } }, log!.idCode, passStep, remark)
  }
  const changed = Date.now() - 3 * 3_600_000
  server.db.run('UPDATE events SET changedAt = ? WHERE idCode = ?', changed, request.idCode)
}
