import { expect, test } from 'vitest'
import { fakeDevice } from '@/kit/testing'
import { isAnythingUnsaved } from '@/kit/unsaved'
import { FileService } from './fileService'
import { FileState, fileUploader, type FileOnItsWay } from './fileUploader'

test('a file that is given up on its way makes room for the next one', async () => {
  const sent: string[] = []
  fakeDevice(FileService, {
    uploadToUrl({ filename, signal }) {
      sent.push(filename)
      return new Promise((_stored, failed) => signal!.addEventListener('abort', () => failed(new Error('已取消'))))
    },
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
  fileUploader.addUploadContent({ object, attachments: files, events: { onFail: file => failed.push(file) } })
  await fileUploader.removeUploadFile({ object, fileInfo: files[0]! })
  await expect.poll(() => sent).toEqual(['film.mp4', 'plan.txt'])
  expect(isAnythingUnsaved()).toBe(true)
  fileUploader.removeUploadContent(object.idCode)
  await expect.poll(() => fileUploader.getUploadContent(object)).toBe(null)
  expect([sent.length, failed, isAnythingUnsaved()]).toEqual([2, [], false])
})
