import { expect, test } from 'vitest'
import { placeOf } from './place'

const root = { idCode: 'root', title: '秋季新品发布会筹备组' }
const list = { idCode: 'list', title: '场地', parent: { idCode: 'root' } }

test.each([
  [{}, ''],
  [{ parent: root, root }, '秋季新品发布会筹...'],
  [{ parent: list, root }, '秋季新品发布会筹... \\ 场地'],
  [
    { parent: { idCode: 'deep', title: '灯光', parent: { idCode: 'list' } }, root },
    '秋季新品发布会筹... \\ ... \\ 灯光',
  ],
  [{ parent: list, root: {} }, '场地'],
  [{ parent: { idCode: 'home', title: '一二三四五六七👨‍👩‍👧九' } }, '一二三四五六七👨‍👩‍👧...'],
])('%j stands in "%s"', (event, place) => {
  expect(placeOf(event)).toBe(place)
})
