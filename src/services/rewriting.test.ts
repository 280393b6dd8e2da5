import { expect, test } from 'vitest'
import { Refusal } from '../../server/answers'
import { rewritten } from '../../server/rewritten'
import { Failure } from './failure'
import { rewriting } from './rewriting'

/** One line on the server, and somebody who found "旧" there. */
function open() {
  const line = { words: '旧', isAnswerLost: false }
  async function send(words: string, known: string) {
    try {
      line.words = rewritten(line.words, words, known)
    } catch (error) {
      const { message, code, now } = error as Refusal
      throw new Failure(message, { code, now })
    }
    if (line.isAnswerLost) throw new Failure('请稍后再试')
  }
  const inWords = rewriting()
  return { line, save: (words: string) => inWords(words, '旧', send) }
}

test('who keeps his own words over a colleague’s is told when a third one has written since', async () => {
  const { line, save } = open()
  line.words = '同事'
  await expect(save('我')).rejects.toThrow('“同事”')
  line.words = '第三人'
  await expect(save('我')).rejects.toThrow('“第三人”')
  await save('我')
  expect(line.words).toBe('我')
})

test('nobody is told of his own words when he changes them after a lost answer', async () => {
  const { line, save } = open()
  line.isAnswerLost = true
  await expect(save('一')).rejects.toThrow('请稍后再试')
  line.isAnswerLost = false
  await save('二')
  expect(line.words).toBe('二')
})
