// @vitest-environment jsdom
import { createApp } from 'vue'
import { expect, test, vi } from 'vitest'
import { useContentCard } from './useContentCard'

// The component is gone before execute is called, so the call has to reject with the message and
// leave notice untouched.
test('an editor whose content somebody else has deleted is told so, and doesn’t wait for ever', async () => {
  const notice = vi.fn()
  let card!: ReturnType<typeof useContentCard>
  const app = createApp({
    setup() {
      card = useContentCard({ obj: { idCode: 'list' } }, notice, async () => ({}))
      return () => null
    },
  })
  // Mounting runs setup, which assigns card; without it the calls below would have no card.
  app.mount(document.createElement('div'))
  app.unmount()
  await expect(card.execute('apps/durationevent/addSubEventItem')).rejects.toThrow('内容不存在或已被删除')
  expect(notice).not.toHaveBeenCalled()
})
