import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { dispatch } from '@/apps/actions'

const NEXT_LOOK = 2000
export const LONGEST_WAIT = 10 * 60_000

export const sleep = (time: number) => new Promise(done => setTimeout(done, time))

/** While the server is at work on an event, the event holds a class whose hint says so. */
export function hintOf({ classCodes = [] }: Pick<DEvent, 'classCodes'>): string | undefined {
  const hints = $utils.uiService.getContentSettingGroup('style.hint') as
    Record<string, { title?: string; needRefresh?: boolean }> | undefined
  const hint = classCodes.map(classCode => hints?.[classCode]).find(found => found?.needRefresh)
  return hint && (hint.title || '数据处理中，请稍候...')
}
const isInWork = async (idCode: string) =>
  !!hintOf(await dispatch('apps/durationevent/queryEventInfo', { object: { idCode } }))

export async function waitForServer({ idCode }: DEvent, until: number) {
  $utils.qnLogs.log('等待事项处理', idCode, Date.now())
  while (Date.now() < until && (await isInWork(idCode).catch(() => false))) await sleep(NEXT_LOOK)
}
