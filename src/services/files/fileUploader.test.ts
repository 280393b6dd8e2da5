// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { fakeDevice, hearVoices } from '@/kit/testing'
import { isAnythingUnsaved } from '@/kit/unsaved'
import { FileService } from './fileService'
import { FileState, fileUploader, type FileOnItsWay } from './fileUploader'
import { tellUnsent } from './unsentFiles'

test('a file that is given up on its way makes room for the next one, and goes from where it had arrived', async () => {
  const sent: string[] = []
  const removed: string[] = []
  fakeDevice(FileService, {
    uploadToUrl({ filename, signal, upload }) {
      sent.push(filename)
      Object.assign(upload!, { begun: { idCode: filename, url: '' }, isSent: true })
      // one answer gets lost, the other comes too late
      return new Promise((stored, failed) =>
        signal!.addEventListener('abort', () =>
          filename === 'film.mp4' ? failed(new Error('已取消')) : stored({ idCode: filename, filename, size: 1 }),
        ),
      )
    },
    abortCache: async ({ uploaded }) => void removed.push(...uploaded) as never,
  })
  const object = { idCode: 'text' }
  const files = ['film.mp4', 'plan.txt', 'list.txt'].map((filename): FileOnItsWay => ({
    idCode: '',
    filename,
    localUrl: '',
    progress: 0,
    state: FileState.waiting,
  }))
  const failed: unknown[] = []
  fileUploader.addUploadContent({
    object,
    attachments: files,
    cached: true,
    events: { onFail: file => failed.push(file) },
  })
  await fileUploader.removeUploadFile({ object, fileInfo: files[0]! }, true)
  await expect.poll(() => sent).toEqual(['film.mp4', 'plan.txt'])
  expect(isAnythingUnsaved()).toBe(true)
  fileUploader.removeUploadContent(object.idCode, true)
  await expect.poll(() => removed.length).toBe(2)
  expect([sent, removed]).toEqual(Array(2).fill(['film.mp4', 'plan.txt']))
  expect([failed, isAnythingUnsaved()]).toEqual([[], false])
})

test('files that go with an app out of sight are named at the next start, without those that arrived or are gone on with', async () => {
  const { questions } = hearVoices()
  const arrive: (() => void)[] = []
  fakeDevice(FileService, {
    uploadToUrl: ({ filename }) =>
      new Promise(stored => arrive.push(() => stored({ idCode: filename, filename, size: 1 }))),
  })
  const show = (isShown: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  onTestFinished(() => show(true))
  const attachments = ['a.jpg', 'b.jpg', 'c.jpg'].map((filename): FileOnItsWay => ({
    idCode: '',
    filename,
    localUrl: '',
    progress: 0,
    state: FileState.waiting,
  }))
  fileUploader.addUploadContent({ object: { idCode: 'task' }, attachments, events: {} })
  tellUnsent()
  show(false)
  show(true)
  tellUnsent()
  expect(questions).toEqual([])
  show(false)
  arrive[0]!()
  await expect.poll(() => arrive.length).toBe(2)
  tellUnsent()
  tellUnsent()
  expect(questions).toEqual([expect.stringMatching(/：b\.jpg、c\.jpg$/)])
  fileUploader.removeUploadContent('task')
})
