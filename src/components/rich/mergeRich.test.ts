// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { readRich } from '@/model/richText'
import { mergeRich } from './mergeRich'

test.each([
  ['both added a line', '场地', '场地\n预算已批', '场地\n酒店已订', '场地\n酒店已订\n预算已批\n'],
  ['only a colleague changed it', '场地', '场地', '场地定了', '场地定了\n'],
  ['one removed what the other kept', '一\n二\n三', '一\n三', '一\n二\n三！', '一\n三！\n'],
])('%s', async (_, before, mine, theirs, merged) => {
  const { text, content } = await mergeRich(readRich(before), readRich(mine), readRich(theirs))
  expect(text).toBe(merged)
  expect(content).toBe(`<p>${merged.trim().replaceAll('\n', '</p><p>')}</p>`)
})
