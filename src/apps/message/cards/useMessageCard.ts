import { computed, reactive, ref } from 'vue'
import { onReturn } from '@/components/lists/onReturn'
import { queryRows } from '@/components/lists/queryRows'
import { usePage } from '@/kit/pages'
import { FunctionType } from '@/model/constants'
import {
  setOperationDone,
  type CardOperation,
  type CardQuery,
  type CardState,
  type MessageCardRecord,
} from '@/model/messageCards'
import type { Message } from '@/model/messages'
import { $utils } from '@/services'
import { Failure, showFailure } from '@/services/failure'

const { forceAssignTo, qnLogs, uiService } = $utils

export interface MessageCardProps {
  /** what the message is about */
  obj?: Partial<MessageCardRecord> | null
  readonly?: boolean
  params?: { message?: Pick<Message, 'content'>; data?: Partial<MessageCardRecord> | null }
}

/** What a message may have the app itself do. Everything else in the app is out of a message's reach. */
const CLIENT_OPERATIONS = new Set(['apps/common/enterField', 'apps/durationevent/showDEventMessage'])

/** The record of a message's card, and its operations, of which the reader runs one, once. */
export function useMessageCard(
  { obj, params = {} }: MessageCardProps,
  code?: CardQuery,
  notice?: (name: 'noticeEvent', event: 'read', message: unknown) => void,
) {
  const page = usePage()
  const known = [params.data, obj].find(record => record?.idCode)
  const record = reactive({ ...known }) as Partial<MessageCardRecord>
  const text = known ? (params.message?.content?.text ?? '') : ''
  const isRunning = ref(false)
  const isClosed = computed(() => isRunning.value || !!record.disabled)

  /** What the server holds of it. */
  async function load() {
    if (!known || !code) return
    try {
      return (await queryRows(code, { idCode: known.idCode! }))[0]
    } catch (error) {
      qnLogs.log('加载消息操作出错', error)
    }
  }
  void load().then(row => row && forceAssignTo(record, row))

  /** It may have been withdrawn, answered or changed meanwhile. What was ticked stays as long as it is open. */
  async function renew() {
    const ticked = new Set(record.optionList?.filter(({ selected }) => selected).map(({ idCode }) => idCode))
    const row = await load()
    if (!row) return
    if (!row.disabled) for (const option of row.optionList ?? []) option.selected = ticked.has(option.idCode)
    forceAssignTo(record, row)
    if (row.disabled) notice?.('noticeEvent', 'read', params.message)
  }
  // an invitation can also be answered on the page of what it is about
  onReturn(() => isClosed.value || renew(), 0)

  async function execute(operation: CardOperation, more: object = {}) {
    const { functionCode = '', functionType, objectExpression, conditionExpression } = operation
    if (Number(functionType) === FunctionType.Client && !CLIENT_OPERATIONS.has(functionCode))
      throw new Failure('没有找到可以执行的命令')
    const vars = { ...(conditionExpression as object | undefined), ...more }
    await uiService.executeAction(operation, { sender: page, object: objectExpression as never, vars })
  }

  /** What the reader has done stays done, also where the server couldn't take note of it. */
  async function run(operation: CardOperation, { vars, label }: { vars?: object; label?: string } = {}) {
    if (isClosed.value) return
    isRunning.value = true
    try {
      await execute(operation, vars)
      const { functionCode } = operation
      Object.assign(record, { disabled: true, selectedFunction: functionCode, disabledLabel: label })
      // whoever has answered a notice needs no reminder of it
      notice?.('noticeEvent', 'read', params.message)
      const object = { idCode: record.idCode, disabled: true, selectedFunction: functionCode, disabledLabel: label }
      await uiService
        .executeBffAction(setOperationDone, { vars: { object: object as CardState } })
        .catch(error => qnLogs.log('保存消息操作出错', error))
    } catch (error) {
      showFailure(error)
      await renew()
    } finally {
      isRunning.value = false
    }
  }

  const follow = (link: CardOperation) => execute(link).catch(showFailure)

  return { page, record, text, isClosed, run, follow }
}
export type MessageCard = ReturnType<typeof useMessageCard>
