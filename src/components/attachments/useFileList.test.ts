// @vitest-environment jsdom
import { createApp, reactive, watch } from 'vue'
import { expect, test, vi } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { isAnythingUnsaved } from '@/kit/unsaved'
import { ATTACHMENT } from '@/model/eventClasses'
import type { UploadResult } from '@/model/files'
import { $utils } from '@/services'
import { FileService } from '@/services/files/fileService'
import { fileUploader } from '@/services/files/fileUploader'
import type { FileHolder, FileProps } from './options'
import { useFileList } from './useFileList'

/**
 * The list registers lifecycle hooks, so it has to be created within a component's setup. That
 * runs during `app.mount`, which is why `list` is already assigned when it is returned.
 */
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
  expect(total).toBe(1)
  // The `idCode` goes from 'one' to undefined, which empties the list and reports the state anew.
  // The failed file stays in the queue of 'one'.
  props.object = { attachments: [] }
  await expect.poll(() => total).toBe(0)
  // an app that started anew would lose it without a word
  expect(isAnythingUnsaved()).toBe(true)

  // The list is empty again, so `maxCount` leaves room for one: 'b' is taken, 'c' is cut off and
  // the toast says so.
  const files = ['b', 'c'].map(name => ({ path: `blob:${name}`, name, size: 1 }))
  list.addItems(files)
  expect([list.items.value.map(({ filename }) => filename), toasts.at(-1)]).toEqual([['b'], '最多添加1个附件'])
  app.unmount()

  // it waits where it was, beside what has come there since
  const later = mount({ object: { idCode: 'one', attachments: [{ idCode: 'd', filename: 'd.txt' }] } })
  // 'a.txt' comes back from the upload queue and 'd.txt' from the holder's own record; `setup`
  // joins the two.
  expect(later.list.rows.value.map(({ filename }) => filename)).toEqual(['a.txt', 'd.txt'])
  await later.list.remove(later.list.rows.value[0]!)
  later.app.unmount()
  fileUploader.removeUploadContent('')
  expect(isAnythingUnsaved()).toBe(false)
})

test('an editor shows the files on their way to its text, and ends its own alone', async () => {
  // Each upload hangs until the test calls its function here. A name appears only when its upload
  // has begun, so the test can tell what was started.
  const arrive: Record<string, () => void> = {}
  vi.spyOn(FileService, 'uploadToUrl').mockImplementation(
    ({ filename }) => new Promise(done => (arrive[filename] = () => done({ idCode: filename, filename, size: 1 }))),
  )
  const dropped = vi.spyOn(FileService, 'abortCache').mockResolvedValue({} as never)
  const holder: FileHolder = reactive({ idCode: 'text', attachments: [] })
  const files = (name: string) => [{ path: `blob:${name}`, name, size: 1 }]
  const names = ({ rows }: ReturnType<typeof useFileList>) => rows.value.map(({ filename }) => filename)
  const page = mount(reactive({ object: holder }))
  await page.list.addItems([...files('a'), ...files('b')])
  // The editor gets an object of its own with the same `idCode`, so it can know of 'a' and 'b'
  // only through the queue.
  const editor = mount(reactive({ object: { idCode: 'text', attachments: [] }, options: { cacheMode: true } }))
  // the words don't wait for what isn't the editor's
  expect([names(editor.list), editor.list.state.value.total]).toEqual([['a', 'b'], 0])
  await editor.list.addItems(files('c'))
  editor.app.unmount()
  arrive.a!()
  await expect.poll(() => arrive.b).toBeTruthy()
  // nor does the page have to stay
  page.app.unmount()
  arrive.b!()
  // `keep` writes each arrived file into the holder itself, which works without a mounted list.
  await expect.poll(() => holder.attachments?.map(({ idCode }) => idCode)).toEqual(['a', 'b'])
  // 'c' was taken out of the queue before its turn came. As the editor had nothing uploaded, there
  // was nothing for `abortCache` to drop either.
  expect([arrive.c, dropped.mock.calls]).toEqual([undefined, []])
})

test('what an editor takes from other files is copied when it is saved', async () => {
  const calls: unknown[] = []
  // The answer depends on the `cached` flag: 'source' while the editor merely shows the file,
  // 'copy' once it is really copied.
  vi.spyOn($utils.uiService, 'executeBffAction').mockImplementation((async (_code: unknown, params: object) => {
    calls.push(params)
    return { result: [{ idCode: 'cached' in params && params.cached ? 'source' : 'copy', filename: 'a.txt' }] }
  }) as never)
  const { list, app } = mount(reactive({ object: { idCode: 'text' }, options: { cacheMode: true } }))
  await list.addRecent([{ idCode: 'source' }])
  expect([calls.length, list.hasPending()]).toEqual([1, true])
  const holder: FileHolder = {}
  await list.saveAttachments(holder)
  // The second call is the real copy made on saving. It replaces 'source' in the list, so the
  // holder never gets the id of somebody else's file.
  expect([calls.length, holder.attachments!.map(({ idCode }) => idCode)]).toEqual([2, ['copy']])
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
  // Runs synchronously, so that `seen` is filled by the time the next lines check it, without
  // waiting for a tick.
  watch(
    () => sent!.progress,
    now => seen.push(now),
    { flush: 'sync' },
  )
  progress({ progress: 40 })
  expect([names(), seen, list.state.value.uploadCount]).toEqual(['a.txt b.txt d.txt', [40], 1])

  // The server's answer carries another name, and the row moves from before 'b.txt' to between
  // 'b.txt' and 'd.txt'.
  arrive({ idCode: 'c', filename: 'c.txt', size: 1 })
  await expect.poll(names).toBe('b.txt c.txt d.txt')
  list.change(list.rows.value[0]!, { filename: 'e.txt' })
  expect([names(), list.state.value.uploadCount, list.getAttachments().length]).toEqual(['c.txt d.txt e.txt', 0, 3])
  app.unmount()
})

test('a file that is renamed in an editor has its new name below it, and for whoever shows it next', async () => {
  // `change` publishes the class codes along with the new name, and the lists listen for changes
  // of the class `ATTACHMENT`.
  const file = { idCode: 'plan', classCodes: [ATTACHMENT], filename: 'a.txt' }
  // Two separate copies of the file, so the new name can't reach the page through a shared object.
  const [below, edited] = [{ ...file }, { ...file }].map(one =>
    reactive({ object: { idCode: 'text', attachments: [one] } }),
  )
  const page = mount(below!)
  // The spread keeps the same inner `object`, so mounting `edited` again later reads the record
  // that this editor changed.
  const editor = mount({ ...edited!, options: { cacheMode: true } })
  editor.list.change(editor.list.rows.value[0]!, { filename: 'b.txt' })
  editor.app.unmount()
  await expect.poll(() => page.list.rows.value[0]!.filename).toBe('b.txt')
  page.app.unmount()
  // No list is left that could remember the name, so it must have been written into both records.
  for (const props of [below!, edited!]) {
    const next = mount(props)
    expect(next.list.rows.value[0]!.filename).toBe('b.txt')
    next.app.unmount()
  }
})

test('what is gone when its editor is saved is named, and the next try saves the rest', async () => {
  const saved = vi.spyOn(FileService, 'saveCache').mockResolvedValue({} as never)
  // Only the first save reports 'a' as gone; later ones get the empty answer from above.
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
  // The failed try took 'a' out of the uploaded ids and kept 'b', which is all that the second one
  // sends.
  expect(saved.mock.lastCall).toEqual([{ uploaded: ['b'], deleted: [] }])
  app.unmount()
})

test('what was chosen before anything could hold it waits for that, and goes with what it was for', async () => {
  hearVoices()
  vi.spyOn(FileService, 'uploadToUrl').mockImplementation(async ({ content, filename }) => ({
    idCode: `${filename} of ${content?.idCode}`,
    filename,
    size: 1,
  }))
  const needHolder = vi.fn().mockRejectedValue(new Error('offline'))
  const props = reactive({ object: { attachments: [] } as FileHolder, options: { needHolder } })
  const { list, app } = mount(props)
  const add = (name: string) => list.addItems([{ path: `blob:${name}`, name, size: 1 }])
  // `addItems` waits for `findHome`, so the refusal has already marked the file as failed when
  // this returns.
  await add('a')
  expect(list.state.value.errorCount).toBe(1)
  // The id is written into the same object. A new object would make the list throw out the file
  // that still waits for a holder.
  needHolder.mockImplementation(async () => Object.assign(props.object, { idCode: 'message', attachments: [] }))
  list.retry(list.rows.value[0]!)
  // The id shows that the upload was sent with the holder that came later.
  await expect.poll(() => list.getAttachments().map(({ idCode }) => idCode)).toEqual(['a of message'])

  props.object = { attachments: [] }
  needHolder.mockRejectedValue(new Error('offline'))
  await add('b')
  // Neither object has an `idCode`, so only the exchange of the object itself tells the list to
  // let go of 'b'.
  props.object = { attachments: [] }
  await expect.poll(() => list.items.value.length).toBe(0)
  app.unmount()
})
