import { expect, test } from 'vitest'
import { isMarkdown, lineOf, withAddresses } from './messageTexts'

test.each([
  ['看 https://vantrel.cn/a?b=1&c=2，很快', ['看 ', 'https://vantrel.cn/a?b=1&c=2', '，很快']],
  ['(http://a.cn/x).', ['(', 'http://a.cn/x', ').']],
  ['(见 https://a.cn/x_(y)/z(1))。', ['(见 ', 'https://a.cn/x_(y)/z(1)', ')。']],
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

test('what is answered is named by its words, else by what came with it', () => {
  const said = (content: object) =>
    lineOf({ classCodes: [], content: { text: '', attachments: [], links: [], relatedTos: [], ...content } } as never)
  expect(said({ text: '\n报价\n附后', attachments: [{}] })).toBe('报价')
  expect(said({ attachments: [{}] })).toBe('[附件]')
  expect(said({ links: [{ title: '样品图册' }] })).toBe('样品图册')
  expect(said({ relatedTos: [{}] })).toBe('[卡片]')
})
