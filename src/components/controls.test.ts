// @vitest-environment jsdom
import { createApp, h, reactive, type Component } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPage, providePage } from '@/kit/pages'
import QnHtml from './base/QnHtml.vue'
import QnObjectLinks from './links/QnObjectLinks.vue'
import NearPart from './NearPart.vue'
import QnToolbarBottom from './QnToolbarBottom.vue'
import QnImageLoading from './QnImageLoading.vue'
import DESelectMember from './DESelectMember.vue'

let app: ReturnType<typeof createApp>
beforeEach(() => void vi.useFakeTimers())
afterEach(() => app.unmount())

function mount(component: Component, props: object) {
  app = createApp({
    setup() {
      providePage(createPage({ route: '/test', close: async () => undefined }))
      return () => h(component, props)
    },
  })
  app.mount(document.body)
}
const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('全选 follows the members, and the members follow it', async () => {
  const members = [{ name: '李晓明', checked: true }, { name: '王雨桐', checked: true }, { name: '陈思远' }]
  const onChange = vi.fn()
  mount(DESelectMember, { members, showSelectAll: true, onChange })
  const boxes = [...document.querySelectorAll<HTMLElement>('[role=checkbox]')]
  const checked = () => boxes.map(box => box.ariaChecked ?? box.getAttribute('aria-checked')).join(' ')

  expect(checked()).toBe('false true true false')
  boxes[3]!.click()
  await pass(0)
  expect(checked()).toBe('true true true true')
  boxes[0]!.click()
  await pass(0)
  expect(checked()).toBe('false false false false')
  expect(onChange.mock.calls).toEqual([[members], [members]])
  expect(members.map(member => member.checked)).toEqual([false, false, false])
})

test('a picture that failed stays covered until another one has loaded', async () => {
  const onClick = vi.fn()
  const props = reactive({ src: 'https://team.example/a.png', onClick })
  mount(QnImageLoading, props)
  const picture = find('img')!
  const marks = () => [find('.qn-loading') && 'loading', find('.qn-image-cover .qn-icon') && 'failed'].filter(Boolean)

  expect(marks()).toEqual(['loading'])
  picture.dispatchEvent(new Event('error'))
  await pass(0)
  expect(marks()).toEqual(['failed'])
  find('.qn-image-cover')!.click()
  expect(onClick).toHaveBeenCalledOnce()

  props.src = 'https://team.example/b.png'
  await pass(0)
  picture.dispatchEvent(new Event('load'))
  await pass(199)
  expect(marks()).toEqual(['failed'])
  await pass(1)
  expect(marks()).toEqual([])
})

test('a picture that the line has lost is asked for again', async () => {
  mount(QnImageLoading, { src: 'https://team.example/a.png' })
  const lost = find('img')!
  lost.dispatchEvent(new Event('error'))
  await pass(5000)
  expect(find('img')).not.toBe(lost)
  find('img')!.dispatchEvent(new Event('load'))
  await pass(200)
  expect(find('.qn-image-cover')).toBeNull()
})

test.each([
  [300, 1],
  [600, 2],
])('two taps on a tool %i ms apart run it %i times', async (apart, times) => {
  const onOnActionExecuted = vi.fn()
  mount(QnToolbarBottom, { actions: [{ name: '保存' }], onOnActionExecuted })
  find('.toolbar-button')!.click()
  await pass(apart)
  find('.toolbar-button')!.click()
  expect(onOnActionExecuted).toHaveBeenCalledTimes(times)
})

test.each([
  ['mailto:info@a.example', false],
  ['tel:13800000001', false],
  ['app://a', true],
])('a tap on %s is kept from the system: %s', (link, isKept) => {
  mount(QnHtml, { html: `<a href="${link}">x</a>` })
  const click = new MouseEvent('click', { bubbles: true, cancelable: true })
  find('a')!.dispatchEvent(click)
  expect(click.defaultPrevented).toBe(isKept)
})

test('a link that nobody can read is left out, and a row that can’t be drawn leaves the others', async () => {
  const links = [null, 5, { title: {} }, { idCode: 'a', title: '报价', src: 'https://a.example' }]
  mount(QnObjectLinks, { object: { links }, readonly: true })
  expect([...document.querySelectorAll('.object-link')].map(link => link.textContent)).toEqual(['报价'])
  app.unmount()

  vi.spyOn(console, 'error').mockImplementation(() => {})
  const rows = [{ name: '李晓明' }, null, { name: '王雨桐' }] as { name: string }[]
  const List = () => rows.map((_, index) => h(NearPart, { index }, () => h('p', rows[index]!.name)))
  mount(List, {})
  await pass(0)
  expect(document.body.textContent).toBe('李晓明内容出错了，点击重试王雨桐')
  rows[1] = { name: '陈思远' }
  find('.retry-line')!.click()
  await pass(0)
  expect(document.body.textContent).toBe('李晓明陈思远王雨桐')
})
