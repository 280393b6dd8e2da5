// @vitest-environment jsdom
import { createApp, defineComponent, h } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPage, providePage, registerPages, type PageEntry } from '@/kit/pages'
import { $utils } from '@/services'
import QnPopupCardContainer from './QnPopupCardContainer.vue'

const EDITOR = 'apps/durationevent/cards/CrdPopLineEditor'
const BROKEN = 'apps/durationevent/cards/CrdPopTextEditor'
const { popupCard } = $utils.viewService

/** The card that stands now, as its user would move it. */
let card: { params: Record<string, unknown>; say(name: string, data?: unknown): void }
let wantsToStay = false
const Editor = defineComponent({
  props: { params: { type: Object, required: true } },
  emits: ['noticeEvent'],
  setup({ params }, { emit, expose }) {
    card = { params, say: (name, data) => emit('noticeEvent', name, data) }
    expose({ __beforeClose: async (question: { isCancel: boolean }) => void (question.isCancel = wantsToStay) })
    return () => h('i', '编辑器')
  },
})
const Broken = defineComponent(() => () => {
  throw new Error('broken card')
})
registerPages(
  {},
  {
    [EDITOR.replace('apps/', '')]: async () => ({ default: Editor }),
    [BROKEN.replace('apps/', '')]: async () => ({ default: Broken }),
    'invitation/cards/CtlInvitationContent': undefined,
  },
)

let app: ReturnType<typeof createApp>
let entry: PageEntry
beforeEach(() => {
  wantsToStay = false
  entry = createPage({ route: '/test', close: async () => undefined })
  app = createApp(
    defineComponent(() => {
      providePage(entry)
      return () => ['页面', h(QnPopupCardContainer, { type: 'bottom' })]
    }),
  )
  app.mount(document.body)
})
afterEach(() => app.unmount())

/** Long enough for what must not happen; what must is waited for. */
const settled = () => new Promise(resolve => setTimeout(resolve, 60))
const text = () => document.querySelector('[role=dialog]')?.textContent
async function tapMask() {
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  await settled()
}
async function popup(view: object, params: object = {}, options: Record<string, unknown> = {}, shows = '编辑器') {
  popupCard(entry.handle, view, params, options)
  await expect.poll(text).toBe(shows)
}
const expectAway = () => expect.poll(text).toBeUndefined()

test('the opener hears the answer, and then why the popup closed', async () => {
  const heard: unknown[] = []
  const events = { confirm: (data: unknown) => heard.push(data), close: (change: unknown) => heard.push(change) }
  await popup({ viewPath: EDITOR }, { events })
  card.say('confirm', '好')
  expect(heard).toEqual(['好', { show: false, type: 'bottom', result: 'confirm' }])
  await expectAway()
})

test('nothing of the last popup reaches the next one but its object', async () => {
  const formerly = vi.fn()
  const object = { idCode: 'test.Thing@a' }
  await popup({ viewPath: EDITOR }, { object, vars: { value: 1 }, events: { confirm: formerly } }, { maskClick: true })
  await tapMask()
  await expectAway()

  const chooses = vi.spyOn($utils.uiService, 'queryCardView').mockResolvedValue({ result: [{ viewPath: EDITOR }] })
  await popup({ group: 'option' })
  expect(chooses).toHaveBeenCalledWith({ group: 'option', tag: undefined }, { object })
  expect(card.params).toEqual({ object })
  await tapMask()
  expect(text()).toBe('编辑器')
  card.say('confirm')
  expect(formerly).not.toHaveBeenCalled()
})

test('an answer may pop up the next card in the same place', async () => {
  await popup(
    { viewPath: EDITOR },
    { events: { confirm: () => popupCard(entry.handle, { viewPath: EDITOR }, { vars: { step: 2 } }) } },
  )
  card.say('confirm')
  await expect.poll(() => card.params).toMatchObject({ vars: { step: 2 } })
  expect(text()).toBe('编辑器')
})

test('a card may stay when the mask is tapped or back is pressed', async () => {
  wantsToStay = true
  await popup({ viewPath: EDITOR }, {}, { maskClick: true })
  const pressBack = () => [...entry.backPress].map(asked => asked({ from: 'backbutton' }))
  await tapMask()
  expect(pressBack()).toEqual([true])
  await settled()
  expect(text()).toBe('编辑器')
  wantsToStay = false
  expect(pressBack()).toEqual([true])
  await expectAway()
  expect(pressBack()).toEqual([false])
})

test.each([
  { what: 'nobody knows', viewPath: 'apps/test/cards/CrdNothing', said: '配置出错啦' },
  { what: 'breaks', viewPath: BROKEN, said: '内容出错了，点击重试' },
  { what: 'draws nothing', viewPath: 'apps/invitation/cards/CtlInvitationContent', said: '' },
])('a card that $what leaves the page alone and the mask open', async ({ viewPath, said }) => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  await popup({ viewPath }, {}, {}, said)
  expect(document.body.textContent).toContain('页面')
  await tapMask()
  await expectAway()
})
