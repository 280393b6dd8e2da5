// @vitest-environment jsdom
import { createApp, reactive, watch } from 'vue'
import { expect, test, vi } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { isAnythingUnsaved } from '@/kit/unsaved'
import type { UploadResult } from '@/model/files'
import { FileService } from '@/services/files/fileService'
import type { FileHolder, FileProps } from './options'
import { useFileList } from './useFileList'

function mount(props: FileProps, notice: (name: string, data?: unknown) => void = () => {}) {
  let list!: ReturnType<typeof useFileList>
  const app = createApp({
    setup() {
      list = useFileList(props, notice)
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  return { list, app }
}

test('a file that failed for one holder doesn’t hold up the next, and one too many is told of', async () => {
  const { toasts } = hearVoices()
  vi.spyOn(FileService, 'uploadToUrl').mockRejectedValue(new Error('offline'))
  const props = reactive({ object: { idCode: 'one' } as FileHolder, options: { maxCount: 1 } })
  let total: number | undefined
  const { list, app } = mount(props, (name, data) => {
    if (name === 'updateUploadState') total = (data as { total: number }).total
  })

  list.addItems([{ path: 'blob:a', name: 'a.txt', size: 1 }])
  await expect.poll(() => list.state.value.errorCount).toBe(1)
  // an app that started anew would lose it without a word
  expect([total, isAnythingUnsaved()]).toEqual([1, true])
  props.object = { attachments: [] }
  await expect.poll(() => total).toBe(0)
  expect(isAnythingUnsaved()).toBe(false)

  const files = ['b', 'c'].map(name => ({ path: `blob:${name}`, name, size: 1 }))
  list.addItems(files)
  expect([list.items.value.map(({ filename }) => filename), toasts.at(-1)]).toEqual([['b'], '最多添加1个附件'])
  app.unmount()
})

test('who sees a file sees how far it is, and a new name gives it another place', async () => {
  let progress!: (now: { progress: number }) => void
  let arrive!: (file: UploadResult) => void
  vi.spyOn(FileService, 'uploadToUrl').mockImplementation(({ onProgress }) => {
    progress = onProgress!
    return new Promise(arrived => (arrive = arrived))
  })
  const attachments = ['b', 'd'].map(id => ({ idCode: id, filename: `${id}.txt` }))
  const { list, app } = mount(reactive({ object: { idCode: 'text', attachments } }))
  const names = () => list.rows.value.map(({ filename }) => filename).join(' ')
  list.addItems([{ path: 'blob:a', name: 'a.txt', size: 1 }])
  const [sent] = list.rows.value
  const seen: number[] = []
  watch(
    () => sent!.progress,
    now => seen.push(now),
    { flush: 'sync' },
  )
  progress({ progress: 40 })
  expect([names(), seen, list.state.value.uploadCount]).toEqual(['a.txt b.txt d.txt', [40], 1])

  arrive({ idCode: 'c', filename: 'c.txt', size: 1 })
  await expect.poll(names).toBe('b.txt c.txt d.txt')
  list.rename(list.rows.value[0]!, 'e.txt')
  expect([names(), list.state.value.uploadCount, list.getAttachments().length]).toEqual(['c.txt d.txt e.txt', 0, 3])
  app.unmount()
})

test('what is gone when its editor is saved is named, and the next try saves the rest', async () => {
  const saved = vi.spyOn(FileService, 'saveCache').mockResolvedValue({} as never)
  saved.mockResolvedValueOnce({ result: { gone: ['a'] } } as never)
  vi.spyOn(FileService, 'uploadToUrl').mockImplementation(async ({ filename }) => ({
    idCode: filename.slice(0, 1),
    filename,
    size: 1,
  }))
  const { list, app } = mount(reactive({ object: { idCode: 'entry' }, options: { cacheMode: true } }))
  list.addItems(['a', 'b'].map(name => ({ path: `blob:${name}`, name: `${name}.txt`, size: 1 })))
  await expect.poll(() => list.getAttachments().length).toBe(2)
  await expect(list.saveAttachments()).rejects.toThrow('a.txt已失效，请重新添加')
  await list.saveAttachments()
  expect(saved.mock.lastCall).toEqual([{ uploaded: ['b'], deleted: [] }])
  app.unmount()
})
