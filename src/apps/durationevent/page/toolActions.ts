import { hideLoading, showLoading, toast } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { queryDrafts } from '@/model/eventCodes'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

interface AddParams extends CallParams {
  /** shows several commands as a menu and runs the chosen one */
  popupMenu?: (actions: ActionRecord[]) => unknown
}

async function countDrafts(): Promise<number> {
  const { idCode } = $utils.DC.getSubject()
  const drafts = await $utils.uiService
    .query({ templateCode: queryDrafts }, { vars: { subjectId: idCode } })
    .catch(() => null)
  return drafts?.result?.length ?? 0
}

async function addingCommands(vars: { draftCount: number }): Promise<ActionRecord[]> {
  const group = $utils.DC.GroupSovf.cmd
  try {
    return (await $utils.uiService.queryAction({ group }, { vars, view: { code: 'project' } })).result ?? []
  } catch {
    toast('请稍后再试')
    return []
  }
}

/** The add button of the to-do list: the server says what can be added. */
export async function addDEventOfEvent({ popupMenu }: AddParams = {}): Promise<unknown> {
  showLoading()
  const vars = { draftCount: await countDrafts() }
  const commands = await addingCommands(vars)
  hideLoading()
  const [command] = commands
  if (!command) return toast('没有找到可以执行的命令')
  if (commands.length === 1) return $utils.uiService.executeAction(command, { vars })
  if (popupMenu) popupMenu(commands)
  else $utils.qnLogs.log('params.popupMenu没有设置')
}
