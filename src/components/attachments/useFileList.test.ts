// @vitest-environment jsdom
import { createApp, reactive } from 'vue'
import { expect, test, vi } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { FileService } from '@/services/files/fileService'
import type { FileHolder } from './options'
import { useFileList } from './useFileList'

test('a file that failed for one holder doesn’t hold up the next, and one too many is told of', async () => {
  const { toasts } = hearVoices()
  vi.spyOn(FileService, 'uploadToUrl').mockRejectedValue(new Error('offline'))
  const props = reactive({ object: { idCode: 'one' } as FileHolder, options: { maxCount: 1 } })
  let total: number | undefined
  let list!: ReturnType<typeof useFileList>
  const app = createApp({
    setup() {
      list = useFileList(props, (name, data) => {
        if (name === 'updateUploadState') total = (data as { total: number }).total
      })
      return () => null
    },
  })
  app.mount(document.createElement('div'))

  list.addItems([{ path: 'blob:a', name: 'a.txt', size: 1 }])
  await expect.poll(() => list.state.value.errorCount).toBe(1)
  expect(total).toBe(1)
  props.object = { attachments: [] }
  await expect.poll(() => total).toBe(0)

  const files = ['b', 'c'].map(name => ({ path: `blob:${name}`, name, size: 1 }))
  list.addItems(files)
  expect([list.items.value.map(({ filename }) => filename), toasts.at(-1)]).toEqual([['b'], '最多添加1个附件'])
  app.unmount()
})
