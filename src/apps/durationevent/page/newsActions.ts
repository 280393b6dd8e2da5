import { selfOf } from '@/services/eventCopies/eventLoad'
import { hasNews } from './news'

/** For the red dot of the view that shows what happened. */
export const countNews = async ({ object }: { object: { idCode: string } }): Promise<number> =>
  hasNews(await selfOf(object)) ? 1 : 0
