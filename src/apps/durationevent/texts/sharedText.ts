import { mergeRich } from '@/components/rich/mergeRich'
import { mergedList } from '@/model/based'
import type { TitleContent } from '@/model/events'
import { readRich, writeRich } from '@/model/richText'

/** A stored text as I left it, with what others have written meanwhile. */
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
