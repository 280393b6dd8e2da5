// @vitest-environment jsdom
import { createApp, reactive } from 'vue'
import { expect, test, vi } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { FileService } from '@/services/files/fileService'
import type { FileHolder } from './options'
import { useFileList } from './useFileList'

test('a file that failed for one holder doesn’t hold up the next', async () => {
  hearVoices()
  vi.spyOn(FileService, 'uploadToUrl').mockRejectedValue(new Error('offline'))
  const props = reactive({ object: { idCode: 'one' } as FileHolder })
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
  await vi.waitFor(() => expect(list.state.value.errorCount).toBe(1))
  expect(total).toBe(1)
  props.object = { attachments: [] }
  await vi.waitFor(() => expect(total).toBe(0))
  app.unmount()
})
