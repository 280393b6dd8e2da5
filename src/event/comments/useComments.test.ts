// @vitest-environment jsdom
import { createApp, h } from 'vue'
import { expect, test, vi } from 'vitest'
import { createPage, providePage } from '@/kit/pages'
import { voices } from '@/kit/voices'
import { listComments, type Comment } from '@/model/comments'
import { $utils } from '@/services'
import { useComments } from './useComments'

test('an answer from before a comment was deleted doesn’t bring it back', async () => {
  const answers: (() => void)[] = []
  let stored: Comment[] = ['one', 'two'].map(idCode => ({ idCode }))
  vi.spyOn(voices, 'modal').mockResolvedValue({ confirm: true } as never)
  vi.spyOn($utils.uiService, 'executeBffAction').mockImplementation((async (code: unknown) => {
    const result = stored
    if (code === listComments) await new Promise<void>(done => answers.push(done))
    else stored = [{ idCode: 'two' }]
    return { result }
  }) as never)
  let list!: ReturnType<typeof useComments>
  const List = () => h({ setup: () => ((list = useComments(props, { focus() {}, changed() {} })), () => null) })
  const props = { obj: { idCode: 'text', _commentCount: 2 }, expanded: true }
  const app = createApp({
    setup() {
      providePage(createPage({ route: '', close: async () => {} }))
      return List
    },
  })
  app.mount(document.createElement('div'))
  const shown = () => list.comments.value.map(({ idCode }) => idCode)
  answers[0]!()
  await expect.poll(shown).toEqual(['one', 'two'])

  void list.refresh()
  await list.remove(list.comments.value[0]!)
  answers[1]!()
  await expect.poll(() => answers.length).toBe(3)
  expect(shown()).toEqual(['two'])
  answers[2]!()
  await expect.poll(shown).toEqual(['two'])
  app.unmount()
})
