import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { queryEventInfo } from './store/load'

const NEXT_LOOK = 2000
export const LONGEST_WAIT = 10 * 60_000

export const sleep = (time: number) => new Promise(done => setTimeout(done, time))

/** While the server is at work on an event, the event holds a class whose hint says so. */
async function isInWork(idCode: string): Promise<boolean> {
  const hints = $utils.uiService.getContentSettingGroup('style.hint') as
    Record<string, { needRefresh?: boolean }> | undefined
  const { classCodes = [] } = await queryEventInfo({ object: { idCode } as DEvent })
  return classCodes.some(classCode => hints?.[classCode]?.needRefresh)
}

export async function waitForServer({ idCode }: DEvent, until: number) {
  $utils.qnLogs.log('等待事项处理', idCode, Date.now())
  while (Date.now() < until && (await isInWork(idCode).catch(() => false))) await sleep(NEXT_LOOK)
}
