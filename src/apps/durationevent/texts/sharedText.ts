import { mergeRich } from '@/components/rich/mergeRich'
import { CHANGED, changedFields, mergedList } from '@/model/based'
import { linksIn } from '@/model/objectLinks'
import type { ObjectLink, TitleContent } from '@/model/events'
import { readRich, writeRich } from '@/model/richText'
import { Failure } from '@/services/failure'
import { unheardFirst } from '@/services/rewriting'

/** A stored text as I left it, with what others have written meanwhile. */
const mergedWords = async (before = '', mine = '', now = '') =>
  before === now ? mine : writeRich(await mergeRich(readRich(before), readRich(mine), readRich(now)))

/** Somebody may have given one another address while I named it. */
function mergedLinks(before: ObjectLink[] = [], mine: ObjectLink[] = [], now: ObjectLink[] = []) {
  const both = (link: ObjectLink) => {
    const [begun, current] = [before, now].map(list => list.find(({ idCode }) => idCode === link.idCode))
    return begun && current ? { ...current, ...changedFields(link, begun) } : link
  }
  return mergedList(before, mine.map(both), now)
}

type Text = Pick<TitleContent, 'text' | 'attachments' | 'links'>

/** Several people may work on one text with its files. Nobody's save takes away what the others did meanwhile. */
export const mergedText = async <Mine extends Text>(before: Text, mine: Mine, now: Text): Promise<Mine> => ({
  ...mine,
  text: await mergedWords(before.text, mine.text, now.text),
  attachments: mergedList(before.attachments, mine.attachments, now.attachments),
  links: mergedLinks(...[before, mine, now].map(({ links }) => linksIn(links))),
})

const MOST_TRIES = 5
type Try = () => Promise<void>

/** Saves what `merge` has put together, and merges anew what somebody has saved meanwhile. */
export function savingTogether() {
  const inOrder = unheardFirst<Try>()
  return async (merge: () => Promise<Try>) => {
    for (let tries = 1; tries <= MOST_TRIES; tries++) {
      const merged = await merge()
      try {
        // an older one stands on the server now, and mustn't be merged with itself
        if ((await inOrder(merged, run => run())).sent === merged) return
      } catch (error) {
        if ((error as Failure).code !== CHANGED) throw error
      }
    }
    throw new Failure('内容正在被他人修改，请稍后再试')
  }
}
