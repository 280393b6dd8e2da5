import { queryRows } from '@/components/lists/queryRows'
import { underMark } from '@/components/page/underMark'
import { writeNote } from '@/components/writeNote'
import { modal } from '@/kit/voices'
import type { BffCode } from '@/model/codes'
import * as codes from '@/model/contracts'
import { queryEventMembers } from '@/model/eventCodes'
import type { DEvent, EventMember } from '@/model/events'
import { $utils } from '@/services'
import { ask } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { askCard } from '../page/askCard'
import { showDEventMessage } from '../sharing/roomActions'
import { browseContracts, type Viewing } from './dialogs'
import { isSure, WITHDRAW } from './questions'

const { DC, uiService } = $utils

/** Takes a snapshot of an event and leads to it, where the signers are chosen. */
export async function startSigning({ object, sender }: CallParams & { object: DEvent }): Promise<void> {
  const { result } = await uiService.executeBffAction(codes.createContract, {
    object: { idCode: object.idCode },
    vars: {},
  })
  await uiService.enterField({ group: DC.GroupSovv.detailPage }, { sender, object: result })
}

export const viewSnapshot = ({ object, vars }: { object: DEvent; vars?: Viewing }): Promise<unknown> =>
  ask(browseContracts, { object, vars })

async function run(title: string, work: () => Promise<unknown>, failed: string) {
  if (!(await underMark(work, title, failed))) return Promise.reject()
}
/** Who is asked to sign, and how. */
interface Asking {
  members: (EventMember & { checked?: boolean })[]
  content: { text: string }
}
const hint = '将锁定标题、时间、费用、要求，清单和成果仍可修改。并发送以下消息让所选成员确认：'

/** Fixes what was agreed on, has the chosen members sign it, and goes where they talk about it. */
export async function lockEvent({ object, sender }: CallParams & { object: DEvent }): Promise<void> {
  const { idCode } = object
  const [event] = await queryRows(queryEventMembers, { idCode })
  const members = event!.members!.map(member => ({ ...member, checked: true }))
  const saved = '请确认签约内容'
  await writeNote<Asking>(
    { members, content: { text: saved } },
    {
      ask: asking =>
        askCard('CrdSendMessageTo', { sender, object: event, vars: { ...asking, saved, hint, isForMembers: true } }),
      save({ members, content: { text } }) {
        const userList = members.filter(({ checked }) => checked).map(({ user }) => user)
        const lock = () => uiService.executeBffAction(codes.lockEvent, { object: { idCode }, vars: { text, userList } })
        return run('正在加锁...', lock, '加锁失败')
      },
    },
  )
  await showDEventMessage({ object })
}

export async function unlockEvent({ object: { idCode } }: CallParams & { object: DEvent }): Promise<void> {
  const content = '解锁时将发送消息提醒所有人。解锁后才可以修改要求等内容。'
  if (!(await modal({ title: '是否解锁？', content })).confirm) return Promise.reject()
  await run(
    '正在解锁...',
    () => uiService.executeBffAction(codes.unlockEvent, { object: { idCode }, vars: {} }),
    '解锁失败',
  )
}

const ending =
  (code: BffCode<object>, question: string, verb: string) =>
  async ({ object: { idCode } }: CallParams & { object: DEvent }): Promise<void> => {
    if (!(await isSure(question))) return Promise.reject()
    const end = () => uiService.executeBffAction(code, { object: { idCode }, vars: {} })
    await run(`正在${verb}...`, end, `${verb}失败`)
  }
/** One that others are asked to sign. */
export const withdrawSigning = ending(codes.withdrawContract, WITHDRAW, '取消')
/** One that stands ends once its signers agree. */
export const revokeSigning = ending(codes.revokeContract, '是否撤销签约？', '撤销')
