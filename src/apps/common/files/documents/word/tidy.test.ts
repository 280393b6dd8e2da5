// @vitest-environment jsdom
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { all, attribute } from '../office'
import { numeral } from './numbering'
import { tidy } from './tidy'

const SPACE = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:mc="mc" xmlns:v="v"'
const part = (name: string, inside: string) => strToU8(`<w:${name} ${SPACE}>${inside}</w:${name}>`)

function tidied(body: string, { numbering = '', styles = '', comments = '' } = {}) {
  const bytes = zipSync({
    'word/document.xml': part('document', `<w:body>${body}</w:body>`),
    'word/numbering.xml': part('numbering', numbering),
    'word/styles.xml': part('styles', styles),
    'word/comments.xml': part('comments', comments),
  })
  return tidy(bytes.buffer as ArrayBuffer)
}
function read(...given: Parameters<typeof tidied>) {
  const parts = unzipSync(new Uint8Array(tidied(...given).bytes))
  return new DOMParser().parseFromString(strFromU8(parts['word/document.xml']!), 'text/xml')
}
const textsOf = (tree: Document) => all(tree, 'p').map(({ textContent }) => textContent.replace('\u2002', ' '))

const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`
const inList = (list: number, level = 0) =>
  `<w:pPr><w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${list}"/></w:numPr></w:pPr>`
const level = (at: number, text: string, format = 'decimal', more = '') =>
  `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/>${more}<w:lvlText w:val="${text}"/></w:lvl>`
const list = (id: number, definition: number, more = '') =>
  `<w:num w:numId="${id}"><w:abstractNumId w:val="${definition}"/>${more}</w:num>`

test('clauses have the numbers that an office program gives them', () => {
  const numbering = [
    `<w:abstractNum w:abstractNumId="1">${level(0, '第%1条', 'chineseCountingThousand')}${level(1, '（%2）')}`,
    `${level(2, '%1.%2.%3', 'lowerLetter', '<w:isLgl/>')}</w:abstractNum>`,
    `<w:abstractNum w:abstractNumId="2">${level(0, '\uf0d8', 'bullet')}</w:abstractNum>`,
    `<w:abstractNum w:abstractNumId="3">${level(0, '%1、', 'chineseLegalSimplified', '<w:pStyle w:val="clause"/>')}</w:abstractNum>`,
    list(1, 1) + list(2, 1) + list(4, 2) + list(5, 3),
    list(3, 1, '<w:lvlOverride w:ilvl="0"><w:startOverride w:val="1"/></w:lvlOverride>'),
  ].join('')
  const styles = `<w:style w:type="paragraph" w:styleId="clause"><w:pPr><w:numPr><w:numId w:val="5"/></w:numPr></w:pPr></w:style>
    <w:style w:type="paragraph" w:styleId="below"><w:basedOn w:val="clause"/></w:style>`
  const lines: [string, string][] = [
    [inList(1), '第一条'],
    [inList(1, 1), '（1）'],
    [inList(1, 1), '（2）'],
    // another name for the same list
    [inList(2), '第二条'],
    [inList(2, 1), '（1）'],
    [inList(2, 2), '2.1.1'],
    ['', ''],
    [inList(1), '第三条'],
    [inList(3), '第一条'],
    [inList(3), '第二条'],
    [inList(4), '➢'],
    ['<w:pPr><w:pStyle w:val="clause"/></w:pPr>', '壹、'],
    ['<w:pPr><w:pStyle w:val="below"/></w:pPr>', '贰、'],
    ['<w:pPr><w:pStyle w:val="clause"/><w:numPr><w:numId w:val="0"/></w:numPr></w:pPr>', ''],
  ]
  const body = lines.map(([settings]) => `<w:p>${settings}${run('x')}</w:p>`).join('')
  expect(textsOf(read(body, { numbering, styles }))).toEqual(lines.map(([, number]) => (number ? `${number} x` : 'x')))
})

test('a page begins once, wherever its program noted it', () => {
  const [end, noted] = ['<w:r><w:br w:type="page"/></w:r>', '<w:r><w:lastRenderedPageBreak/></w:r>']
  const section = '<w:pPr><w:sectPr/></w:pPr>'
  const body = [
    `<w:p>${noted}${run('a')}</w:p>`,
    `<w:p>${end}</w:p>`,
    `<w:p>${noted}${run('b')}${end}${run('c')}</w:p>`,
    `<w:p>${section}${run('d')}</w:p>`,
    `<w:p>${noted}${run('e')}</w:p>`,
    `<w:p>${run('f')}${end}</w:p>`,
    `<w:tbl><w:tr><w:tc><w:p>${noted}${run('g')}</w:p></w:tc></w:tr></w:tbl>`,
    '<w:sectPr/>',
  ].join('')
  const pages: string[] = ['']
  for (const block of all(read(body), 'body')[0]!.children) {
    if (all(block, 'pageBreakBefore').length) pages.push('')
    pages[pages.length - 1] += block.textContent.replace('\u200b', '')
  }
  expect(pages).toEqual(['a', 'b', 'cd', 'ef', 'g'])
  // a table can't be parted, and what follows has its right number all the same
  const row = `<w:tr>${`<w:tc><w:p>${run('h')}${noted}${run('i')}</w:p></w:tc>`.repeat(2)}</w:tr>`
  const long = `<w:p>${run('a')}</w:p><w:tbl>${row.repeat(2)}</w:tbl><w:p>${noted}${run('j')}</w:p>`
  expect(tidied(long).pages).toMatchObject([
    { first: 1, last: 3 },
    { first: 4, last: 4 },
  ])
})

test('a section counts its pages and has heads as it says, or as the one before', () => {
  const section = (inside: string) => `<w:p><w:pPr><w:sectPr>${inside}</w:sectPr></w:pPr>${run('x')}</w:p>`
  const body = [
    section('<w:headerReference w:type="default" w:id="r1"/>'),
    section('<w:pgNumType w:fmt="upperRoman" w:start="1"/>'),
    `<w:p>${run('x')}<w:r><w:br w:type="page"/></w:r></w:p>`,
    section('<w:pgNumType w:start="1"/><w:headerReference w:type="default" w:id="r2"/>'),
    `<w:p>${run('x')}</w:p><w:sectPr/>`,
  ].join('')
  const { pages, count } = tidied(body)
  expect(pages.map(({ first, format }) => numeral(first, format))).toEqual(['1', 'I', '1', '2', '3'])
  expect(count).toBe(5)
  const heads = all(read(body), 'headerReference').filter(head => attribute(head, 'type') === 'default')
  expect(heads.map(head => attribute(head, 'id'))).toEqual(['r1', 'r1', 'r2', 'r2'])
})

test('what stands in forms, fields and signs of old fonts is read', () => {
  const field = (code: string, result = '') =>
    `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>${code}</w:instrText></w:r>${
      result && `<w:r><w:fldChar w:fldCharType="separate"/>${result}</w:r>`
    }<w:r><w:fldChar w:fldCharType="end"/></w:r>`
  const box = (state: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:checkBox>${state}</w:checkBox></w:ffData></w:fldChar></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`
  const cases: [string, string][] = [
    [`<w:sdt><w:sdtPr><w:id/></w:sdtPr><w:sdtContent>${run('甲方')}</w:sdtContent></w:sdt>`, '甲方'],
    [`<w:hyperlink><w:ins><w:smartTag>${run('上海')}</w:smartTag></w:ins></w:hyperlink>`, '上海'],
    [field(' DATE ', '<w:t>5月1日</w:t>'), '5月1日'],
    [field(' EQ \\o\\ac(○,3) '), '③'],
    [`${box('<w:default w:val="0"/>')}${box('<w:default w:val="0"/><w:checked/>')}`, '☐☑'],
    ['<w:r><w:sym w:font="Wingdings 2" w:char="F052"/><w:sym w:font="Symbol" w:char="F0B1"/></w:r>', '☑±'],
    [`<w:r><w:rPr><w:rFonts w:ascii="Wingdings"/></w:rPr><w:t>þ</w:t></w:r>`, '☑'],
    [
      `<w:r><mc:AlternateContent><mc:Choice Requires="w14"><w:t>新</w:t></mc:Choice><mc:Fallback><w:t>旧</w:t></mc:Fallback></mc:AlternateContent></w:r>`,
      '新',
    ],
    ['<w:r><w:t>GB</w:t><w:noBreakHyphen/><w:t>2312</w:t></w:r>', 'GB-2312'],
    [`${run('十日')}<w:r><w:commentReference w:id="7"/></w:r>`, '十日［批注 李四：请核对］'],
  ]
  const comments = `<w:comment w:id="7" w:author="李四"><w:p>${run('请核对')}</w:p></w:comment>`
  const body = cases.map(([inside]) => `<w:p>${inside}</w:p>`).join('')
  expect(textsOf(read(body, { comments }))).toEqual(cases.map(([, text]) => text))
})

test('formulas keep all their parts', () => {
  const [x, y, z] = ['x', 'y', 'z'].map(text => `<m:r><m:t>${text}</m:t></m:r>`)
  const given = [
    `<m:sSubSup><m:e>${x}</m:e><m:sub>${y}</m:sub><m:sup>${z}</m:sup></m:sSubSup>`,
    `<m:acc><m:accPr><m:chr m:val="\u0304"/></m:accPr><m:e>${x}</m:e></m:acc>`,
    `<m:d><m:e>${x}</m:e><m:e>${y}</m:e></m:d>`,
  ].join('')
  const formula = all(read(`<w:p><m:oMath xmlns:m="m">${given}</m:oMath></w:p>`), 'oMath')[0]!
  const said = (one: Element): string =>
    one.localName === 't' ? one.textContent : `${one.localName}(${[...one.children].map(said).join()})`
  expect(said(formula)).toBe(
    'oMath(sSup(e(sSub(e(r(x)),sub(r(y)))),sup(r(z))),groupChr(groupChrPr(chr(),vertJc()),e(r(x))),d(dPr(),e(r(x)),e(r(|),r(y))))',
  )
})

test('a table has its head and stripes, whoever wrote it', () => {
  const row = `<w:tr>${'<w:tc><w:p/></w:tc>'.repeat(2)}</w:tr>`
  const settings = '<w:tblPr><w:tblStyle w:val="list"/><w:tblLook w:val="0420"/></w:tblPr>'
  const tree = read(`<w:tbl>${settings}${row.repeat(3)}</w:tbl>`)
  const marks = all(tree, 'trPr').map(one => attribute(all(one, 'cnfStyle')[0]))
  expect(marks).toEqual(['10000000', '00000010', '00000001'])
  expect(all(tree, 'tcPr').every(one => attribute(all(one, 'cnfStyle')[0]) === '00000000')).toBe(true)
})

test('an empty line is as high as its letters, and lines of frames and tables are seen', () => {
  const look = '<w:rPr><w:sz w:val="44"/></w:rPr>'
  const frame = '<w:tblPr><w:tblBorders><w:top w:val="single" w:sz="4"/></w:tblBorders></w:tblPr>'
  const row = `<w:tr><w:trPr><w:jc w:val="center"/></w:trPr><w:tc><w:p>${run('x')}</w:p></w:tc></w:tr>`
  const tree = read(`<w:p><w:pPr>${look}</w:pPr></w:p><w:tbl>${frame}${row}</w:tbl>`)
  const [empty] = all(tree, 'p')
  expect(attribute(all(all(empty!, 'r')[0]!, 'sz')[0])).toBe('44')
  expect(all(empty!, 't')[0]!.textContent).toBe('\u200b')
  // its reader leaves out what has no colour
  expect(attribute(all(tree, 'top')[0], 'color')).toBe('auto')
  // where a row stands says nothing of its words
  expect(all(tree, 'jc')).toEqual([])
})
