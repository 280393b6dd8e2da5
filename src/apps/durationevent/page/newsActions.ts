import { getEventSelf } from '@/model/eventCodes'
import { $utils } from '@/services'
import { hasNews } from './news'

/** For the red dot of the view that shows what happened. */
export async function countNews({ object }: { object: { idCode: string } }): Promise<number> {
  const { result } = await $utils.uiService.executeBffAction(getEventSelf, { object: { idCode: object.idCode } })
  return hasNews(result) ? 1 : 0
}
