import { expect, test } from 'vitest'
import { isMarkdown, withAddresses } from './messageTexts'

test.each([
  ['看 https://vantrel.cn/a?b=1&c=2，很快', ['看 ', 'https://vantrel.cn/a?b=1&c=2', '，很快']],
  ['(http://a.cn/x).', ['(', 'http://a.cn/x', ').']],
  ['三点 4.5 米', ['三点 4.5 米']],
])('the addresses in "%s"', (text, parts) => expect(withAddresses(text)).toEqual(parts))

test.each([
  ['# 标题', true],
  ['先\n- 甲\n- 乙', true],
  ['1.先量层高', true],
  ['**注意**', true],
  ['`npm test`', true],
  ['2 * 3 * 4 = 24', false],
  ['层高是 4 米 2', false],
])('marks in "%s": %s', (text, has) => expect(isMarkdown(text)).toBe(has))
