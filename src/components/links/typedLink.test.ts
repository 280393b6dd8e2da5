import { expect, test, vi } from 'vitest'
import { $utils } from '@/services'
import { addressIn, afterLook, followAddress } from './typedLink'

test.each([
  ['看这里：HTTPS://a.example/x，很有用', 'HTTPS://a.example/x'],
  ['http://a.example 说明', 'http://a.example'],
  ['(https://a.example/x)', 'https://a.example/x'],
  ['https://a.example/x_(y)', 'https://a.example/x_(y)'],
  ['安排（https://a.example/x?y=1）。', 'https://a.example/x?y=1'],
  // a name that only looks like a scheme
  ['www.httpbin.org', ''],
  ['a.example/http/a', ''],
])('the address in "%s"', (text, address) => expect(addressIn(text)).toBe(address))

test('a page that answers late changes nothing in an address that is typed on', async () => {
  const answers: ((answer: unknown) => void)[] = []
  const asked = vi.spyOn($utils.uiService, 'executeBffAction')
  asked.mockImplementation(() => new Promise(answer => answers.push(answer as never)))
  const link = { src: 'https://a.example/x', title: '', remark: '', thumbnail: '' }
  const look = followAddress(link)
  const late = look()
  link.src = 'https://a.example/xy'
  answers[0]!({ result: { title: '旧页' } })
  await late
  expect(link).toMatchObject({ src: 'https://a.example/xy', title: '' })

  const next = look()
  answers[1]!({ result: { title: '新页' } })
  await next
  expect(link).toMatchObject({ src: 'https://a.example/xy', title: '新页' })
})

test('an address without a scheme waits for the one that answers, and keeps the name that its user gives it', async () => {
  let answer!: (page: unknown) => void
  vi.spyOn($utils.uiService, 'executeBffAction').mockImplementation(() => new Promise(done => (answer = done as never)))
  const link = { src: 'a.example', title: '', remark: '', thumbnail: '' }
  const look = followAddress(link)
  void look()
  link.title = '帮助'
  const known = afterLook(link, look).then(() => ({ ...link }))
  answer({ result: { title: '首页' } })
  expect(await known).toMatchObject({ src: 'https://a.example', title: '帮助' })
})

test('a link says no more of the text round it than it has room for', async () => {
  vi.spyOn($utils.uiService, 'executeBffAction').mockResolvedValue({ result: { title: '' } } as never)
  const link = { src: `https://a.example ${'说明'.repeat(5000)}`, title: '', remark: '', thumbnail: '' }
  await followAddress(link)()
  expect(link.src).toBe('https://a.example')
  expect([link.title.length, link.remark.length]).toEqual([200, 2000])
})
