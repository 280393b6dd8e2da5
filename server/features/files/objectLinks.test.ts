import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { addUrlLink, checkFraming, readPage } from '@/model/objectLinks'
import { pageReader } from '../../pageReader'
import { startTeam } from '../../testTeam'
import { workOf } from '../../testWork'

const { call } = startTeam()

const many = (text: string) => text.repeat(200_000 / text.length)
const pages: Record<string, string | Buffer> = {
  '/older': Buffer.concat([
    Buffer.from('<meta charset="gbk"><title>'),
    Buffer.from([0xbf, 0xa7, 0xb7, 0xc8]),
    Buffer.from(' &#8211; &#x41;</title>'),
  ]),
  '/': '<link rel="icon" href="/a.png?v=2"><title> 咖啡 &amp; 茶 </title>',
  '/endless': `${many('<title')}<link ${many('icon')}>${many('<link ')}<link rel="icon" href="http://[">`,
}

test('a page tells its title and icon, unless it lies inside the own network', async () => {
  const site = createServer((request, answer) =>
    request.url === '/moved' ? answer.writeHead(302, { location: '/' }).end() : answer.end(pages[request.url!]),
  )
  await new Promise<void>(ready => site.listen(0, ready))
  onTestFinished(() => {
    pageReader.mayLeadInside = false
    site.close()
  })
  const { port } = site.address() as AddressInfo
  const read = (host: string, path = '/') => call('周敏', readPage, { vars: { url: `http://${host}:${port}${path}` } })

  pageReader.mayLeadInside = true
  expect(await read('localhost', '/moved')).toEqual({ title: '咖啡 & 茶', icon: `http://localhost:${port}/a.png` })
  expect((await read('localhost', '/older')).title).toBe('咖啡 – A')
  // one made to be never read to its end
  expect(await read('localhost', '/endless')).toEqual({ title: '', icon: '' })
  pageReader.mayLeadInside = false
  for (const host of ['localhost', '127.0.0.1', '[::1]', '2130706433'])
    await expect(read(host), host).rejects.toThrow('网页无法访问')
})

test('an address that is made to be never understood stops nobody', async () => {
  const add = (src: string) => call('周敏', addUrlLink, { vars: { object: { src } } })
  await expect(add('vantrel.test/a')).resolves.toMatchObject({ idCode: expect.any(String) })
  const refused = () => expect(add(`${'a.'.repeat(125_000)} `)).rejects.toThrow('不是合法的网址')
  expect(await workOf(refused)).toBeLessThan(1000)
})

test.each([
  [{}, true],
  [{ 'X-Frame-Options': 'DENY' }, false],
  [{ 'X-Frame-Options': 'SameOrigin' }, false],
  [{ 'Content-Security-Policy': "default-src 'self'; frame-ancestors 'none'" }, false],
  [{ 'Content-Security-Policy': "frame-ancestors 'self' https://*.example", 'X-Frame-Options': 'DENY' }, true],
  [{ 'Content-Security-Policy': 'frame-ancestors https: http:' }, true],
  [{ 'Content-Security-Policy': 'frame-ancestors https://elsewhere.example' }, false],
])('whether a site that answers %o may be shown inside the app: %s', async (headers, may) => {
  const asked: string[] = []
  const site = createServer((request, answer) => {
    asked.push(request.method!)
    answer.writeHead(200, headers).end('page')
  })
  await new Promise<void>(ready => site.listen(0, ready))
  pageReader.mayLeadInside = true
  onTestFinished(() => {
    pageReader.mayLeadInside = false
    site.close()
  })
  const url = `http://localhost:${(site.address() as AddressInfo).port}/`
  expect(await call('周敏', checkFraming, { vars: { url, origin: 'https://app.example' } })).toBe(may)
  expect(asked).toEqual(['HEAD'])
})
