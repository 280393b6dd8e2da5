import { dispatch } from '@/apps/actions'
import { usePage } from '@/kit/pages'
import { modal, toast } from '@/kit/voices'
import * as codes from '@/model/audits'
import { MAX_AUDIT_PEOPLE, type AuditContent, type AuditEntry } from '@/model/audits'
import type { useContentCard } from '@/event/useContentCard'
import { $utils } from '@/services'

const { executeBffAction } = $utils.uiService
type Card = Pick<ReturnType<typeof useContentCard>, 'save' | 'loadData'>

const lists = {
  executors: { who: '执行人', add: codes.addExecutors, del: codes.delExecutors },
  auditors: { who: '审核人', add: codes.addAuditors, del: codes.delAuditors },
}
const steps = {
  submit: { ask: '是否确认提交', text: '提交中...', failed: '提交审核失败', code: codes.submitAudit },
  deny: { ask: '是否确认退回', text: '退回中...', failed: '退回修改失败', code: codes.denyAudit },
  confirm: { ask: '是否确认通过', text: '确认中...', failed: '审核通过失败', code: codes.confirmAudit },
}

/** What the user does with an audit. Each change shows what the server then holds. */
export function useAudit(content: () => AuditContent, { save, loadData }: Card, refreshEvent: () => void) {
  const page = usePage()

  const about = () => ({ idCode: content().idCode })
  async function run(text: string, failed: string, work: () => Promise<unknown>) {
    const isDone = await save(text, work, failed)
    if (isDone) await loadData(true)
    return isDone
  }

  async function add(list: keyof typeof lists) {
    const { who, add: code } = lists[list]
    const { source, executors = [], auditors = [] } = content()
    const known = content()[list]?.length ?? 0
    const tooMany = `最多设置${MAX_AUDIT_PEOPLE}个${who}`
    if (known >= MAX_AUDIT_PEOPLE) return toast(tooMany)
    const chosen = await dispatch('apps/durationevent/showSelectMembers', {
      object: source!,
      sender: page,
      vars: {
        selectType: 'checkBox',
        persons: [...executors, ...auditors],
        options: { excludeChecked: true, onlyMember: true },
        // the server takes nobody else
        groupOptions: { filterMode: 0, ranges: ['event'] },
      },
    }).catch(() => undefined)
    if (!chosen?.persons.length) return
    if (known + chosen.persons.length > MAX_AUDIT_PEOPLE) return toast(tooMany)
    const members = chosen.persons.map(({ user }) => ({ user }))
    await run('添加中...', `添加${who}失败`, () => executeBffAction(code, { object: about(), vars: { members } }))
  }

  async function remove(list: keyof typeof lists, entry: AuditEntry) {
    const { who, del } = lists[list]
    const { confirm } = await modal({ title: `是否确认要移除：${entry.user.name}` })
    const vars = { members: [entry] }
    if (confirm) await run('移除中...', `移除${who}失败`, () => executeBffAction(del, { object: about(), vars }))
  }

  async function step(name: keyof typeof steps) {
    const { ask, text, failed, code } = steps[name]
    const vars = { submitTime: codes.submittedAt(content().executors) }
    if (!(await modal({ title: ask })).confirm) return
    if (await run(text, failed, () => executeBffAction(code, { object: about(), vars }))) refreshEvent()
  }

  return { add, remove, step }
}
