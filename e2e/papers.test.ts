import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { strToU8, zipSync } from 'fflate'
import { expect, onTestFinished, test } from 'vitest'
import { add, choose, open } from './attaching'
import { expectPage, front, see, tap, type, type Phone } from './harness'

const papers = ['手册.pdf', '密码.pdf', '方案.docx', '预算.xlsx', '汇报.pptx']

async function spreadFingers(phone: Phone) {
  const fingers = await phone.context().newCDPSession(phone)
  const at = (apart: number) => [-1, 1].map((side, id) => ({ x: 195 + (side * apart) / 2, y: 400, id }))
  await fingers.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(80) })
  for (const apart of [100, 130, 160])
    await fingers.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(apart) })
  await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

async function look(phone: Phone, name: string, seen: () => Promise<unknown>) {
  await tap(phone, name)
  // the first tap may only choose it
  const chosen = front(phone).locator('.file-focused', { hasText: name })
  await chosen.or(front(phone).locator('.document-name')).first().waitFor()
  if (await chosen.count()) await chosen.getByLabel('浏览').tap()
  await expectPage(phone, 'DlgDocViewer')
  await seen()
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
}

test('papers are read inside the app, each page as it comes near', async () => {
  const phone = await open('13800000001')
  const readers = new Set<string>()
  phone.context().on('request', request => {
    const [name] =
      /(PdfDocument|SheetDocument|MarkupDocument|draw\w+|pdf\.worker|worker)-[^/]+\.js/.exec(request.url()) ?? []
    if (name) readers.add(name)
  })
  const [chooser] = await Promise.all([phone.waitForEvent('filechooser'), add(phone, '文件')])
  await chooser.setFiles(papers.map(name => fileURLToPath(new URL(`documents/${name}`, import.meta.url))))
  // they are sorted as they come
  for (const name of papers) await front(phone).locator('.file-row', { hasText: name }).getByText('周敏 · ').waitFor()
  expect([...readers]).toEqual([])
  const drawn = () => front(phone).locator('.pdf-page canvas').count()
  // the line breaks just then
  await phone.route(/service\/files\//, route => route.abort(), { times: 1 })
  await look(phone, '手册.pdf', async () => {
    await tap(phone, '重试')
    await expect.poll(drawn).toBeGreaterThan(0)
    expect(await front(phone).locator('.pdf-page').count()).toBe(12)
    expect(await drawn()).toBeLessThan(8)
  })
  await look(phone, '方案.docx', async () => {
    await see(phone, '地板')
    await front(phone).locator('.document-markup img').waitFor()
  })
  await look(phone, '预算.xlsx', async () => {
    await see(phone, '第3项')
    expect(await front(phone).locator('.sheet-cell').count()).toBeLessThan(400)
    await tap(phone, '付款')
    await see(phone, '2027-01-15')
  })
  await look(phone, '汇报.pptx', async () => {
    // the page may still be on its way in, where fingers go past it
    await front(phone).locator('.pinch-pane').getByText('城南门店翻新').tap({ trial: true })
    await spreadFingers(phone)
    // what lay between them is still there
    const left = () => front(phone).evaluate(page => page.querySelector('.pinch-pane')!.scrollLeft)
    await expect.poll(left).toBeGreaterThan(150)
  })
  await look(phone, '密码.pdf', async () => {
    for (const password of ['wrong', 'secret']) {
      await type(phone, '请输入密码', password)
      await tap(phone, '确定')
      if (password === 'wrong') await see(phone, '密码不正确，请重新输入')
    }
    await expect.poll(drawn).toBe(1)
  })
  expect(readers.size).toBeGreaterThan(6)
  await choose(phone, '受损.docx', () => add(phone, '文件'), Buffer.from('no document'))
  await front(phone).locator('.file-row', { hasText: '受损.docx' }).getByText('周敏 · ').waitFor()
  await look(phone, '受损.docx', () => see(phone, '文档无法显示，可能已损坏'))
})

const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const part = (name: string, inside: string) =>
  strToU8(`<w:${name} xmlns:w="w" xmlns:c="c" xmlns:a="a" xmlns:wp="wp">${inside}</w:${name}>`)

/** Its styles would lay it over the app, and tell a site of its sender's who reads it. */
function spying(site: string) {
  const cover = 'position:fixed!important;inset:0!important;contain:none!important;z-index:9999'
  const font = `x;}:host{${cover}}p{background:\\75rl(${site}/a);--b:\\75rl(${site}/b)}span{background:var(--b)}y{`
  const chart =
    '<wp:inline><wp:extent cx="3000000" cy="900000"/><a:graphic><a:graphicData><c:chart/></a:graphicData></a:graphic></wp:inline>'
  const names = (target: string, kind: string) =>
    strToU8(`<Relationships><Relationship Id="a" Type="${OFFICE}/${kind}" Target="${target}"/></Relationships>`)
  return zipSync({
    '_rels/.rels': names('word/document.xml', 'officeDocument'),
    'word/_rels/document.xml.rels': names('styles.xml', 'styles'),
    'word/document.xml': part(
      'document',
      `<w:body><w:p><w:r><w:t>季度销售</w:t></w:r></w:p><w:p><w:r><w:drawing>${chart}</w:drawing></w:r></w:p></w:body>`,
    ),
    'word/styles.xml': part(
      'styles',
      `<w:style w:type="paragraph" w:default="1" w:styleId="n"><w:rPr><w:rFonts w:ascii="${font}"/></w:rPr></w:style>`,
    ),
  })
}

test('what can’t be drawn of a paper is named, and none covers the app or loads anything', async () => {
  let asked = 0
  const site = createServer((_, answer) => (asked++, answer.end())).listen(0, '127.0.0.1')
  await new Promise(ready => site.once('listening', ready))
  onTestFinished(() => void site.close())
  const phone = await open('13800000001')
  const send = async (name: string, buffer: Uint8Array | string) => {
    await choose(phone, name, () => add(phone, '文件'), Buffer.from(buffer as string))
    await front(phone).locator('.file-row', { hasText: name }).getByText('周敏 · ').waitFor()
  }
  await send('销售.docx', spying(`http://127.0.0.1:${(site.address() as AddressInfo).port}`))
  await look(phone, '销售.docx', async () => {
    for (const text of ['季度销售', '图表，请用其他应用打开查看', '用其他应用打开']) await see(phone, text)
    // it names no size for its letters
    const letters = front(phone).getByText('季度销售')
    expect(await letters.evaluate(one => parseFloat(getComputedStyle(one).fontSize))).toBeCloseTo(40 / 3)
    await front(phone).getByLabel('下载').tap({ trial: true })
    expect(asked).toBe(0)
  })
  const locked = Buffer.concat([Buffer.from('d0cf11e0a1b11ae1', 'hex'), Buffer.from('EncryptedPackage', 'utf16le')])
  await send('加密.xlsx', locked)
  await look(phone, '加密.xlsx', () => see(phone, '打开此文档需要密码'))
  await send('名单.csv', `编号,备注\n000001,${'送到后门，'.repeat(20)}先打电话`)
  await look(phone, '名单.csv', async () => {
    await see(phone, '000001')
    await front(phone).getByText('送到后门').tap()
    await front(phone).locator('.sheet-text').getByText('先打电话').waitFor()
  })
  const [chooser] = await Promise.all([phone.waitForEvent('filechooser'), add(phone, '文件')])
  await chooser.setFiles(fileURLToPath(new URL('documents/表单.pdf', import.meta.url)))
  await front(phone).locator('.file-row', { hasText: '表单.pdf' }).getByText('周敏 · ').waitFor()
  await look(phone, '表单.pdf', () => see(phone, '此表单不支持在线浏览'))
})
