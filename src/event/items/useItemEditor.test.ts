// @vitest-environment jsdom
import { effectScope, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { letRead } from '@/kit/testing'
import { voices } from '@/kit/voices'
import { CHANGED } from '@/model/based'
import { ITEM_NOT_FOUND, type ListItem } from '@/model/eventCodes'
import { Failure } from '@/services/failure'
import { fileUploader } from '@/services/files/fileUploader'
import { fillSubject } from '@/services/session'
import { useItemEditor } from './useItemEditor'

/** what each rewritten line was based on */
const bases: (string | undefined)[] = []
const toast = vi.spyOn(voices, 'toast').mockImplementation(() => {})
beforeEach(() => {
  toast.mockClear()
  bases.length = 0
})

/** A list whose server answers when the test says so. */
function setup(first?: ListItem) {
  const items = ref<ListItem[]>(first ? [first] : [])
  const calls: string[] = []
  const server = { fails: false, answered: Promise.resolve(), refusal: undefined as Failure | undefined, deleted: '' }
  async function ask(call: string) {
    calls.push(call)
    await server.answered
    if (server.refusal) throw server.refusal
    if (server.fails) throw new Error()
  }
  const editor = useItemEditor(first, {
    listId: () => 'list',
    items: items as never,
    async add(title) {
      await ask(`add ${title}`)
      items.value = [...items.value, { idCode: `${items.value.length}`, title, newEditing: !title }]
      return items.value.at(-1)!
    },
    async setTitle(item, title, before) {
      bases.push(before)
      if (item.idCode === server.deleted) throw new Failure('此项不存在或已被删除', { code: ITEM_NOT_FOUND })
      await ask(`set ${item.idCode} ${title}`)
      item.title = title
    },
    forget: ({ idCode }) => void (items.value = items.value.filter(item => item.idCode !== idCode)),
    async remove({ idCode }) {
      await ask(`remove ${idCode}`)
      return true
    },
    told: () => undefined,
  })
  return { editor, calls, server, items, refuse: (refusal?: Failure) => (server.refusal = refusal) }
}

test('what is typed while a line is being made is saved as that line, once', async () => {
  const { editor, calls, server } = setup()
  let answer = () => {}
  server.answered = new Promise(done => (answer = done))
  editor.text.value = '订'
  const first = editor.saved()
  await expect.poll(() => calls).toEqual(['add 订'])
  editor.text.value = '订酒店'
  const second = editor.saved()
  answer()
  await Promise.all([first, second, editor.saved()])
  expect(calls).toEqual(['add 订', 'set 0 订酒店'])
})

test('lines follow each other, and nothing is made without words', async () => {
  const { editor, calls } = setup()
  await editor.next()
  editor.text.value = '一'
  await editor.next()
  editor.text.value = '二'
  await editor.next()
  await editor.beforeClose({ isCancel: false })
  expect(calls).toEqual(['add 一', 'add 二'])
})

test('a line that was begun for its files and left empty goes again', async () => {
  const { editor, calls } = setup()
  await editor.ensureItem()
  await editor.beforeClose({ isCancel: false })
  expect(calls).toEqual(['add ', 'remove 0'])
})

test.each(['is on its way', 'has arrived', 'has arrived unseen'])(
  'a line whose only file %s stands in the list',
  async state => {
    const { editor, calls, items } = setup()
    await editor.ensureItem()
    if (state === 'has arrived') Object.assign(items.value[0]!, { attachments: [{ idCode: 'file' }] })
    else if (state === 'has arrived unseen') editor.sending(true)
    else vi.spyOn(fileUploader, 'getUploadContent').mockReturnValueOnce({} as never)
    await editor.beforeClose({ isCancel: false })
    expect([calls, items.value[0]!.newEditing]).toEqual([['add '], false])
  },
)

test('what can’t be saved stays in the editor, and closing asks first', async () => {
  const { editor, server } = setup({ idCode: 'a', title: '旧' })
  const asked = vi.spyOn(voices, 'modal').mockResolvedValue({ confirm: false })
  server.fails = true
  editor.text.value = '新'
  const question = { isCancel: false }
  await editor.beforeClose(question)
  expect([question.isCancel, editor.text.value, toast.mock.calls]).toEqual([true, '新', [['保存失败']]])
  expect(asked).toHaveBeenCalledOnce()
  server.fails = false
  expect(await editor.saved()).toBe(true)
})

test('the next line is written while the last one is on its way, or comes back', async () => {
  const { editor, calls, server } = setup()
  let answer = () => {}
  server.answered = new Promise(done => (answer = done))
  editor.text.value = '一'
  const first = editor.next()
  editor.text.value = '二'
  answer()
  await first
  expect([editor.text.value, calls]).toEqual(['二', ['add 一']])

  server.fails = true
  await editor.next()
  expect(editor.text.value).toBe('二')
  server.fails = false
  await editor.next()
  await editor.beforeClose({ isCancel: false })
  expect(calls.slice(1)).toEqual(['add 二', 'add 二'])
})

test('a line that a colleague renames while it is only read keeps its new name', async () => {
  const { editor, calls, items } = setup({ idCode: 'a', title: '旧' })
  items.value = [{ idCode: 'a', title: '新' }]
  await editor.beforeClose({ isCancel: false })
  expect(calls).toEqual([])
})

test('who rewrites a line that a colleague has rewritten is told, and may keep his words', async () => {
  const { editor, items, refuse } = setup({ idCode: 'a', title: '订酒店' })
  editor.text.value = '订会场'
  items.value = [{ idCode: 'a', title: '订餐厅' }]
  refuse(new Failure('已被他人改为“订餐厅”', { code: CHANGED, now: '订餐厅' }))
  expect(await editor.saved()).toBe(false)
  expect(toast).toHaveBeenCalledWith('已被他人改为“订餐厅”')
  refuse()
  letRead()
  await editor.saved()
  expect(items.value[0]).toEqual({ idCode: 'a', title: '订会场' })
  expect(bases).toEqual(['订酒店', '订餐厅'])
})

test('words for a line that a colleague has deleted become a new one, and the others go on', async () => {
  const { editor, items, server } = setup({ idCode: 'a', title: '旧' })
  server.deleted = 'a'
  editor.text.value = '新'
  await editor.next()
  editor.text.value = '二'
  await editor.saved()
  expect(items.value.map(({ title }) => title)).toEqual(['新', '二'])
})

test('new words for a line whose answer was lost change the line that may be there already', async () => {
  const { editor, calls, server } = setup()
  editor.text.value = '订酒店'
  server.fails = true
  await editor.saved()
  server.fails = false
  editor.text.value = '订会场'
  await editor.saved()
  expect(calls).toEqual(['add 订酒店', 'add 订酒店', 'set 0 订会场'])
})

test('lines that were written without a network wait for their writer', async () => {
  fillSubject({ idCode: 'user@1_1', name: '周敏' })
  const scope = effectScope()
  const { editor, server } = scope.run(() => setup())!
  server.fails = true
  for (const title of ['一', '二']) {
    editor.text.value = title
    const next = editor.next()
    editor.text.value = '三'
    await next
  }
  scope.stop()
  const { editor: again, calls } = setup()
  expect(again.text.value).toBe('三')
  await again.saved()
  expect(calls).toEqual(['add 一', 'add 二', 'add 三'])
  expect(setup().editor.text.value).toBe('')
})
