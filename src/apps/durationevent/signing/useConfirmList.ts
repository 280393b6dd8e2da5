import { ref } from 'vue'
import { usePage } from '@/kit/pages'
import * as codes from '@/model/contracts'
import type { ConfirmList, Signer } from '@/model/contracts'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { PubsubTags } from '@/event/tags'
import type { useContentCard } from '@/event/useContentCard'
import { showSelectMembers } from '../members/actions'
import { isSure, WITHDRAW } from './questions'

/** The server goes on working for a moment after it has answered. */
const SETTLING_MS = 1000

interface Step {
  ask?: string
  text: string
  code: string
  failed: string
  /** the event's other pages are told */
  isNews?: boolean
}
const steps = {
  confirm: {
    ask: '是否确认签约内容？',
    text: '正在确认...',
    code: codes.confirmContract,
    failed: '确认失败',
    isNews: true,
  },
  confirmCancel: {
    ask: '是否同意撤销签约？',
    text: '正在确认...',
    code: codes.confirmRevocation,
    failed: '同意撤销失败',
    isNews: true,
  },
  send: { text: '发送中...', code: codes.sendConfirm, failed: '发起确认失败', isNews: true },
  withdraw: {
    ask: WITHDRAW,
    text: '正在取消...',
    code: codes.withdrawContract,
    failed: '取消失败',
    isNews: true,
  },
  remove: { text: '移除中...', code: codes.delSigners, failed: '移除失败', isNews: true },
  add: { text: '添加中...', code: codes.addSigners, failed: '加签失败', isNews: true },
} satisfies Record<string, Step>

/** What the user does with a contract. Nothing else can be tapped while something runs. */
export function useConfirmList(
  list: () => ConfirmList,
  refresh: () => unknown,
  change: ReturnType<typeof useContentCard>['change'],
) {
  const page = usePage()
  /** what runs now */
  const running = ref('')

  /** Whether it was done; a refusal has been told. */
  async function run(name: keyof typeof steps, vars: object = {}): Promise<boolean> {
    const { ask, text, code, failed, isNews }: Step = steps[name]
    if (ask && !(await isSure(ask))) return false
    const { idCode } = list()
    running.value = text
    try {
      // others may have signed meanwhile, or he himself without having heard of it
      await change(() => $utils.uiService.executeBffAction(code, { object: { idCode }, vars }))
      await new Promise(settled => setTimeout(settled, SETTLING_MS))
    } catch (error) {
      running.value = ''
      showFailure(error, failed)
      return false
    }
    running.value = ''
    if (name !== 'withdraw') await refresh()
    // it may have come only since the tap
    const { source } = list()
    if (isNews && source) void $utils.publish(PubsubTags.DEventDetail, source)
    return true
  }

  async function add() {
    const { confirmList = [], source } = list()
    const chosen = await showSelectMembers({
      object: source as DEvent,
      sender: page,
      vars: {
        selectType: 'checkBox',
        persons: confirmList.map(user => ({ user })),
        options: { excludeChecked: true },
        groupOptions: { filterMode: 0, ranges: ['event'] },
      },
    }).catch(() => undefined)
    const userList = chosen?.persons.map(({ user }) => user)
    if (userList?.length) await run('add', { text: '', userList })
  }

  return {
    running,
    add,
    remove: ({ idCode }: Signer) => run('remove', { userList: [{ idCode }] }),
    confirm: () => run('confirm'),
    confirmCancel: () => run('confirmCancel'),
    send: () => run('send'),
    /** There is nothing left to show then. The user may have left before. */
    withdraw: async () => void ((await run('withdraw')) && (await page.close())),
  }
}
