import { expect, test } from 'vitest'
import { CHANGED } from '@/model/based'
import { bff } from '@/model/codes'
import { EventClass } from '@/model/eventClasses'
import * as events from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { setSendRemark } from '@/model/approvals'
import { getFee, setFee } from '@/model/fees'
import { getFinance, setBudget } from '@/model/finance'
import * as forms from '@/model/forms'
import * as rooms from '@/model/messages'
import * as schedules from '@/model/schedules'
import * as tags from '@/model/tags'
import { registerTeam, setTeamName } from '@/model/teams'
import { getTemplate, setTemplate } from '@/model/templates'
import * as votes from '@/model/votes'
import * as workload from '@/model/workload'
import { demoId } from '../demo/ids'
import { personId, workspaceId } from '../demo/people'
import { templateId } from '../demo/templates'
import { startTeam } from '../testTeam'

const team = startTeam()
const call = <Vars, Result>(code: ReturnType<typeof bff<Vars, Result>>, object: object, vars: object = {}) =>
  team.call('周敏', code, { object, vars: vars as Vars }) as Promise<Result>
const event = { idCode: demoId(EventClass.Event, '秋季新品发布会') }
const add = async (kind: string) => {
  const link = await call(bff<object, ContentLink>(`kelbo.base.settings.bff.content.add${kind}`), event)
  return { link, idCode: link.content!.idCode }
}

/** Both pages had loaded `before`; the first changes the one field, the second the other. */
test.each<[string, () => Promise<{ save(vars: object): Promise<unknown>; load(): Promise<unknown> }>, object[]]>([
  [
    'a total and its unit',
    async () => {
      const { idCode } = await add('Workload')
      const load = () => call(workload.getWorkload, { idCode })
      return { save: vars => call(workload.setWorkload, {}, { idCode, progress: 0, ...vars }), load }
    },
    [
      { amount: 0, unit: '' },
      { amount: 300, unit: '' },
      { amount: 0, unit: '米' },
      { amount: 300, unit: '米', remark: '300米' },
    ],
  ],
  [
    'a fee and its decimal places',
    async () => {
      const { idCode } = await add('FeeContent')
      return { save: vars => call(setFee, {}, { idCode, ...vars }), load: () => call(getFee, { idCode }) }
    },
    [
      { total: 0, unit: '元', precision: 2 },
      { total: 1200, unit: '元', precision: 2 },
      { total: 0, unit: '元', precision: 0 },
      { total: 1200, unit: '元', precision: 0, remark: '1,200元' },
    ],
  ],
  [
    'two budgets',
    async () => {
      const { idCode } = await add('FinanceContent')
      return {
        save: vars => call(setBudget, {}, { object: { idCode }, ...vars }),
        load: () => call(getFinance, { idCode }),
      }
    },
    [
      { budgetPay: 0, budgetIncome: 0 },
      { budgetPay: 900, budgetIncome: 0 },
      { budgetPay: 0, budgetIncome: 400 },
      { budgetPay: 900, budgetIncome: 400 },
    ],
  ],
  [
    'the rights of others',
    async () => ({
      save: settings => {
        const { _base, ...rest } = settings as { _base?: object }
        return call(events.setEventSettings, event, { settings: rest, _base: { settings: _base } })
      },
      load: async () => (await call(events.getEventSelf, event)).settings,
    }),
    [
      { allowComment: false, allowJoinBySelf: false },
      { allowComment: true, allowJoinBySelf: false },
      { allowComment: false, allowJoinBySelf: true },
      { allowComment: true, allowJoinBySelf: true },
    ],
  ],
  [
    'a template’s name and words',
    async () => {
      const idCode = templateId('门店开业')
      return { save: vars => call(setTemplate, {}, { idCode, ...vars }), load: () => call(getTemplate, { idCode }) }
    },
    [
      { title: '门店开业', remark: '' },
      { title: '开业', remark: '' },
      { title: '门店开业', remark: '提前两周' },
      { title: '开业', remark: '提前两周' },
    ],
  ],
])('%s are changed by two people at once', async (_, begin, [before, first, second, both]) => {
  const { save, load } = await begin()
  await save(before!)
  await save({ ...first, _base: before })
  await save({ ...second, _base: before })
  expect(await load()).toMatchObject(both!)
})

const workspace = { idCode: workspaceId('山岚设计') }
async function tagGroup() {
  const find = async () => (await team.call('周敏', tags.queryTeamGroups, { vars: workspace })).find(isMine)
  const isMine = ({ title }: tags.TagGroup) => title === '1'
  if (!(await find())) await call(tags.addTagGroup, {}, { object: { title: '1', owner: workspace } })
  return (await find())!
}

test.each<[string, () => Promise<(text: string, before?: string) => Promise<unknown>>]>([
  [
    'a requirement',
    async () => {
      const item = await call(events.addRequirement, await add('RequirementList'), { title: '1' })
      return (text, before) => call(events.setRequirementTitle, item, { text, _base: before && { text: before } })
    },
  ],
  [
    'an option of a vote',
    async () => {
      const object = await call(votes.addOption, {}, { vote: await add('Vote'), text: '1' })
      return (text, before) => call(votes.updateOption, {}, { object, text, _base: before && { text: before } })
    },
  ],
  [
    'what a vote is about',
    async () => {
      const { idCode } = await add('Vote')
      const save = (description: string, before?: string) =>
        call(votes.updateVote, {}, { object: { idCode, description }, _base: before && { description: before } })
      await save('1')
      return save
    },
  ],
  [
    'a reported amount',
    async () => {
      const owner = await add('Workload')
      const { object } = await call(workload.addWorkloadDetail, {}, { owner, amount: 1 })
      return (amount, before) =>
        call(workload.setWorkloadDetail, {}, { ...object, amount, _base: before && { amount: Number(before) } })
    },
  ],
  [
    'the title of a content',
    async () => {
      const { link } = await add('Vote')
      const save = (title: string, before?: string) =>
        call(events.setLinkTitle, link, { title, _base: before && { title: before } })
      await save('1')
      return save
    },
  ],
  [
    'the name of a group',
    async () => {
      const vars = { members: [{ user: { idCode: personId('李晓明') } }], title: '1' }
      const object = await team.call('周敏', rooms.addTopic, { vars })
      return (title, before) =>
        team.call('周敏', rooms.setTopic, { object, vars: { title, _base: before && { title: before } } })
    },
  ],
  [
    'the name of a workspace',
    async () => {
      const object = await call(registerTeam, {}, { name: '1' })
      return (name, before) => call(setTeamName, object, { name, _base: before && { name: before } })
    },
  ],
  [
    'a group of tags',
    async () => {
      const { idCode } = await tagGroup()
      return (title, before) =>
        call(tags.renameTagGroup, {}, { object: { idCode, title }, _base: before && { title: before } })
    },
  ],
  [
    'a tag',
    async () => {
      await call(tags.addTag, {}, { object: { title: '1', group: await tagGroup() } })
      const { idCode } = (await tagGroup()).tags.at(-1)!
      return (title, before) =>
        call(tags.renameTag, {}, { object: { idCode, title }, _base: before && { title: before } })
    },
  ],
  [
    'a field of a form',
    async () => {
      const fields = async () =>
        (await team.call('周敏', forms.queryDefineGroups, { vars: workspace })).map(one => one.defineFields!)[0]!
      const [form] = await team.call('周敏', forms.queryDefineGroups, { vars: workspace })
      await call(forms.addField, {}, { object: { name: '1', defineGroup: form } })
      const { idCode } = (await fields()).at(-1)!
      return (name, before) =>
        call(forms.updateField, {}, { object: { idCode, name }, _base: before && { name: before } })
    },
  ],
  [
    'what a request says',
    async () => {
      const object = await add('ApproveContent')
      const save = (sendRemark: string, before?: string) =>
        call(setSendRemark, {}, { object, sendRemark, _base: before && { sendRemark: before } })
      await save('1')
      return save
    },
  ],
  [
    'the name of a file',
    async () => {
      const { attachments } = (await call(events.getEventSelf, event)).content!
      const { idCode } = attachments![0]!
      const save = (filename: string, before?: string) =>
        call(events.renameAttachment, {}, { object: { idCode, filename }, _base: before && { filename: before } })
      await save('1')
      return save
    },
  ],
  [
    'the title of an event',
    async () => {
      const save = (title: string, before?: string) =>
        call(events.saveEventContent, event, { title, _base: before && { title: before } })
      await save('1')
      return save
    },
  ],
])('who rewrites %s that has been rewritten is told, and may keep his own', async (_, begin) => {
  const save = await begin()
  await save('2', '1')
  await expect(save('3', '1')).rejects.toMatchObject({ message: '已被他人改为“2”', code: CHANGED })
  // he was asked for his words and left them as they were
  await save('1', '1')
  await expect(save('4', '3')).rejects.toThrow('“2”')
  await save('3')
})

test('who asks for confirmations that a colleague has asked for already takes nobody’s back', async () => {
  const { content } = await team.call('周敏', events.addSchedule, { object: event })
  const ask = () => call(schedules.setNeedConfirm, content!, { needConfirm: true })
  await ask()
  await team.call('李晓明', schedules.acceptSchedule, { object: event, vars: event })
  await ask()
  const { unacceptedUserList } = await call(schedules.getScheduleContent, content!, content!)
  expect(unacceptedUserList!.map(({ name }) => name)).not.toContain('李晓明')
})

test('who sets how far the work is hears of a report that would go by it', async () => {
  const { idCode } = await add('Workload')
  const _base = { amount: 10, unit: '', currAmount: 0 }
  const set = (vars: object) => call(workload.setWorkload, {}, { idCode, amount: 10, unit: '', progress: 0, ...vars })
  await set({})
  await call(workload.addWorkloadDetail, {}, { owner: { idCode }, amount: 3 })
  await expect(set({ currAmount: 5, progress: 50, _base })).rejects.toMatchObject({ code: CHANGED })
  await set({ currAmount: 5, progress: 50, _base: { ..._base, currAmount: 3 } })
  expect(await call(workload.getWorkload, { idCode })).toMatchObject({ currAmount: 5, details: [] })
})
