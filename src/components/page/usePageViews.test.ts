// @vitest-environment jsdom
import { createApp, nextTick, reactive } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { $utils } from '@/services'
import type { PageInfo } from '@/services/pageInfo'
import { usePageViews } from './usePageViews'

const count = vi.spyOn($utils.uiService, 'executeClientAction')
let app: ReturnType<typeof createApp>
afterEach(() => app.unmount())

const dotted = (title: string) => ({ title, output: { reddotActionPath: `apps/test/${title}` } })
const settled = () => new Promise(resolve => setTimeout(resolve))

function mount(pageInfo: Partial<PageInfo>) {
  const info = reactive({ vars: {}, events: {}, ...pageInfo }) as PageInfo
  let views!: ReturnType<typeof usePageViews>
  app = createApp({
    setup() {
      views = usePageViews(() => info)
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  return { info, ...views }
}

test('red dots are counted one after the other, and the tabs appear after the last', async () => {
  const answers: ((count: number) => void)[] = []
  count.mockReset().mockImplementation(() => new Promise(resolve => answers.push(resolve)))
  const { shown } = mount({
    object: { idCode: 'test.Thing@a' },
    views: [dotted('one'), { title: 'two' }, dotted('three')],
  })
  await settled()
  expect(answers).toHaveLength(1)
  expect(shown.object.idCode).toBe('test.Thing@a')
  answers[0]!(3)
  await settled()
  expect(shown.views).toEqual([])
  count.mockRejectedValueOnce(new Error('gone'))
  answers[1]!(0)
  await settled()
  expect(shown.views.map(({ title, hasReddot }) => [title, hasReddot])).toEqual([
    ['one', true],
    ['two', false],
    ['three', false],
  ])
})

test('the object that came last wins, however late the dots of the first are', async () => {
  const answers: (() => void)[] = []
  count.mockReset().mockImplementation(() => new Promise(resolve => answers.push(() => resolve(1))))
  const { info, shown } = mount({ object: { idCode: 'test.Thing@a' }, views: [dotted('one')] })
  info.object = { idCode: 'test.Thing@b' }
  await nextTick()
  answers[1]!()
  await settled()
  answers[0]!()
  await settled()
  expect(shown.object.idCode).toBe('test.Thing@b')
})

test('a page without an object shows no tabs', async () => {
  const { shown, isLoading } = mount({ views: [{ title: 'one' }] })
  await settled()
  expect(shown.views).toEqual([])
  expect(isLoading.value).toBe(true)
})
