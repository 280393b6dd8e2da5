import { mergeRich } from '@/components/rich/mergeRich'
import type { TitleContent } from '@/model/events'
import { readRich, writeRich } from '@/model/richText'

interface Listed {
  idCode: string
}

/** A list as I left it, with what others have put into it, changed or taken out of it since I began. */
export function mergedList<Item extends Listed>(before: Item[] = [], mine: Item[] = [], now: Item[] = []): Item[] {
  const [begun, left, current] = [before, mine, now].map(list => new Map(list.map(item => [item.idCode, item])))
  const isMine = (item: Item) => JSON.stringify(begun!.get(item.idCode)) !== JSON.stringify(item)
  return [
    ...mine.flatMap(item => (isMine(item) ? item : (current!.get(item.idCode) ?? []))),
    ...now.filter(({ idCode }) => !begun!.has(idCode) && !left!.has(idCode)),
  ]
}

/** The same for a stored text. */
export const mergedWords = async (before = '', mine = '', now = '') =>
  before === now ? mine : writeRich(await mergeRich(readRich(before), readRich(mine), readRich(now)))

type Text = Pick<TitleContent, 'text' | 'attachments' | 'links'>

/** Several people may work on one text with its files. Nobody's save takes away what the others did meanwhile. */
export const mergedText = async <Mine extends Text>(before: Text, mine: Mine, now: Text): Promise<Mine> => ({
  ...mine,
  text: await mergedWords(before.text, mine.text, now.text),
  attachments: mergedList(before.attachments, mine.attachments, now.attachments),
  links: mergedList(before.links, mine.links, now.links),
})
