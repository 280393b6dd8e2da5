/*
 * Runs the saving rules of the app against the server's own rewritten and rewrittenParts, with a
 * plain variable as the stored record. Each send turns the server's refusal into a Failure, as
 * unwrap does. The saver remembers what was told, refused or left unanswered, so the steps of a
 * test build on each other and their order matters.
 */
import { expect, test } from 'vitest'
import { Refusal } from '../../server/answers'
import { rewritten, rewrittenParts } from '../../server/rewritten'
import { letRead } from '@/kit/testing'
import { Failure } from './failure'
import { rewriting, rewritingFields } from './rewriting'

/** One line on the server, and somebody who found "旧" there. */
function open() {
  const line = { words: '旧', isAnswerLost: false }
  async function send(words: string, known: string) {
    try {
      line.words = rewritten(line.words, words, known)
    } catch (error) {
      // rewrittenTo looks at a Failure alone, so without this the colleague's words in `now` would
      // be lost and no second try could succeed.
      const { message, code, now } = error as Refusal
      throw new Failure(message, { code, now })
    }
    // Thrown after the words are stored and without a code: the save is done, but its sender can't
    // know.
    if (line.isAnswerLost) throw new Failure('请稍后再试')
  }
  const inWords = rewriting()
  // `known` stays "旧" in every call; what is newer has to come from the saver's own memory.
  return { line, save: (words: string) => inWords(words, '旧', send) }
}

test('who keeps his own words over a colleague’s is told when a third one has written since', async () => {
  const { line, save } = open()
  line.words = '同事'
  await expect(save('我')).rejects.toThrow('“同事”')
  // a field that is left as its page closes saves once more at once
  await expect(save('我')).rejects.toThrow('“同事”')
  expect(line.words).toBe('同事')
  letRead()
  line.words = '第三人'
  // This try is sent with "同事" as known, which no longer matches the line.
  await expect(save('我')).rejects.toThrow('“第三人”')
  letRead()
  await save('我')
  expect(line.words).toBe('我')
})

test('nobody is told of his own words when he changes them after a lost answer', async () => {
  const { line, save } = open()
  line.isAnswerLost = true
  await expect(save('一')).rejects.toThrow('请稍后再试')
  line.isAnswerLost = false
  // Sends "一" once more with "旧" as known, then "二" with "一" as known.
  await save('二')
  expect(line.words).toBe('二')
})

test('of a record that two people save, choices are joined, and each word and amount has its own conflict', async () => {
  let stored: Record<string, unknown> = { who: '', area: 1, open: ['墙面'], on: false }
  const send = (fields: typeof stored, known: typeof stored) => {
    try {
      const parts = ['who', 'area', 'open', 'on'].map((key): [string, string] => [key, key])
      stored = rewrittenParts(stored, fields, known, parts)
      return Promise.resolve()
    } catch (error) {
      const { message, code, now } = error as Refusal
      return Promise.reject(new Failure(message, { code, now }))
    }
  }
  const found = { ...stored }
  stored = { who: '同事', area: 2, open: ['墙面', '门锁'], on: true }
  const mine = { who: '我', area: 1, open: ['地砖'], on: false }
  const inFields = rewritingFields<typeof stored>()
  await expect(inFields(mine, found, send)).rejects.toThrow('who已被他人改为“同事”')
  letRead()
  await inFields(mine, found, send)
  // Only `who` was changed by both. `area` and `on` are as found in `mine`, so the colleague's
  // values stay; in `open`, "墙面" was taken out and "地砖" added, which leaves his "门锁" alone.
  expect(stored).toEqual({ who: '我', area: 2, open: ['门锁', '地砖'], on: true })
})
