import { utils, write, type WorkSheet } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readCsv } from './csv'
import { formatted } from './formats'
import { columnEdges, partAt, rowEdges } from './layout'
import { readWorkbook } from './readWorkbook'

test.each([
  ['General', 6901234500021, '6901234500021'],
  ['General', 0.1 + 0.2, '0.3'],
  ['000000', 1, '000001'],
  ['0.0%', 0.155, '15.5%'],
  ['h:mm', 0.375, '9:00'],
  ['#,##0.00', 1.005, '1.01'],
  [14, 44105, '2020/10/1'],
  [31, 44105, '2020年10月1日'],
  ['[$-F800]dddd, mmmm dd, yyyy', 44105, '2020年10月1日'],
  ['[$-804]aaaa;@', 44105, '星期四'],
  ['[$-804]dddd', 44105, '星期四'],
  ['[DBNum2][$-804]General"元整"', 10_205, '壹万零贰佰零伍元整'],
  ['[DBNum1][$-804]General', 12, '十二'],
  ['0!.0,"万"', 123_456, '12.3万'],
])('%s shows %d as %s', (format, value, text) => expect(formatted(value, format)).toBe(text))

test('a workbook shows what its office program shows', () => {
  const sheet: WorkSheet = utils.aoa_to_sheet([
    ['合并', null, '藏'],
    ['甲', 1, '藏'],
    ['藏', '藏', '藏'],
    ['乙', true, '藏'],
  ])
  sheet['!merges'] = [
    { s: { r: 0, c: 0 }, e: { r: 0, c: 1 } },
    { s: { r: 1, c: 0 }, e: { r: 3, c: 0 } },
  ]
  sheet['!cols'] = [{}, {}, { hidden: true }]
  sheet['!rows'] = [{}, {}, { hidden: true }]
  const book = utils.book_new()
  utils.book_append_sheet(book, sheet, '价目')
  utils.book_append_sheet(book, utils.aoa_to_sheet([['成本']]), '底价')
  book.Workbook = { Sheets: [{}, { Hidden: 1 }] }
  const [old] = readWorkbook(write(book, { type: 'array', bookType: 'xls' }))
  expect(old!.texts[1]!.slice(0, 2)).toEqual(['甲', '1'])
  {
    const [first, ...others] = readWorkbook(write(book, { type: 'array' }))
    expect(others).toEqual([])
    expect(first!.texts.map(row => row.slice(0, 2))).toEqual([
      ['合并', ''],
      ['甲', '1'],
      ['乙', 'TRUE'],
    ])
    expect(first!.merged).toEqual([
      { row: 0, column: 0, toRow: 0, toColumn: 1 },
      { row: 1, column: 0, toRow: 2, toColumn: 0 },
    ])
  }
})

test.each([
  [
    '编码,名称\r\n000001,"管, 垫"\r\n',
    [
      ['编码', '名称'],
      ['000001', '管, 垫'],
    ],
  ],
  [
    'a;b\n1,5;"say ""hi""\nthere"',
    [
      ['a', 'b'],
      ['1,5', 'say "hi"\nthere'],
    ],
  ],
  [
    'ID\t2\n\t"open',
    [
      ['ID', '2'],
      ['', '"open'],
    ],
  ],
  ['sep=|\na|b,c', [['a', 'b,c']]],
])('the cells of %j are as they were written', (text, cells) => expect(readCsv(text)[0]!.texts).toEqual(cells))

test('columns are as wide as their letters need, and only what is near is looked for', () => {
  const sheet = {
    ...readCsv('MM32F0010C1T,甲\n1,第一行\n')[0]!,
    merged: [{ row: 1, column: 2, toRow: 1, toColumn: 3 }],
  }
  const columns = columnEdges(sheet)
  expect(columns).toHaveLength(5)
  expect(columns[1]).toBeGreaterThan(100)
  expect(rowEdges({ ...sheet, heights: { 1: 100 } })).toEqual([0, 32, 132])
  expect([0, 31, 32, 500].map(place => partAt([0, 32, 132], place))).toEqual([0, 0, 1, 2])
})
