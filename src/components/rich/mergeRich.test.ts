// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { readRich } from '@/model/richText'
import { mergeRich } from './mergeRich'

test.each([
  ['both added a line', '场地', '场地\n预算已批', '场地\n酒店已订', '场地\n酒店已订\n预算已批\n'],
  ['only a colleague changed it', '场地', '场地', '场地定了', '场地定了\n'],
  ['both added the same line', '场地', '场地\n预算已批', '场地\n预算已批', '场地\n预算已批\n'],
  [
    'both rewrote a sentence',
    '一\n周五开会\n三',
    '一\n周六下午开会\n三',
    '一\n周五在二楼聚餐\n三',
    '一\n周五在二楼聚餐\n周六下午开会\n三\n',
  ],
  ['both wrote the first words', '', '带雨伞', '带帽子', '带帽子\n带雨伞\n'],
  ['somebody typed again what he didn’t see yet', '', '带雨伞和帽子', '带雨伞', '带雨伞和帽子\n'],
  [
    'each rewrote a sentence of its own',
    '周五开会。带上样品。',
    '周六开会。带上样品。',
    '周五开会。带上图纸。',
    '周六开会。带上图纸。\n',
  ],
  ['one removed a line that the other rewrote', '一\n二\n三', '一\n三', '一\n二楼\n三', '一\n二楼\n三\n'],
  ['one joined lines while the other rewrote one', '一\n二\n三', '一二\n三', '一\n二楼\n三', '一\n二楼\n一二\n三\n'],
  ['one removed what the other kept', '一\n二\n三', '一\n三', '一\n二\n三！', '一\n三！\n'],
])('%s', async (_, before, mine, theirs, merged) => {
  const { text, content } = await mergeRich(readRich(before), readRich(mine), readRich(theirs))
  expect(text).toBe(merged)
  expect(content).toBe(`<p>${merged.trim().replaceAll('\n', '</p><p>')}</p>`)
})
