// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { media } from './media'
import { hearVoices } from './testing'

test('whoever chooses more pictures than are taken at once is told of it', async () => {
  const { toasts } = hearVoices()
  vi.stubGlobal('URL', { createObjectURL: (file: File) => file.name })
  const field = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    const files = Array.from({ length: 12 }, (_, index) => new File([], `${index}.jpg`))
    Object.defineProperty(this, 'files', { value: files })
    this.dispatchEvent(new Event('change'))
  })
  onTestFinished(() => {
    vi.unstubAllGlobals()
    field.mockRestore()
  })
  expect(await media.pick({ kind: 'image', count: 9 })).toHaveLength(9)
  expect(toasts).toEqual(['一次最多添加9张图片，其余的请再次选择'])
  expect(await media.pick({ kind: 'file', count: Infinity })).toHaveLength(12)
  expect(toasts).toHaveLength(1)
})

test('whoever taps once more, after his iPhone forgot the first tap, gets his picker', async () => {
  const { questions } = hearVoices({ modal: { confirm: false } })
  let isHandled = false
  // with the cursor in a text it copies only what a listener has for it
  const hasListener = () => !document.dispatchEvent(new Event('beforecopy', { cancelable: true }))
  Object.assign(document, { queryCommandEnabled: () => isHandled && hasListener() })
  onTestFinished(() => void Reflect.deleteProperty(document, 'queryCommandEnabled'))
  await expect(media.pick({ kind: 'file' })).rejects.toBeUndefined()
  expect(questions).toEqual(['可以选择文件了'])

  isHandled = true
  const opened = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    this.dispatchEvent(new Event('cancel'))
  })
  onTestFinished(() => opened.mockRestore())
  await expect(media.pick({ kind: 'file' })).rejects.toBeUndefined()
  expect([questions.length, opened.mock.calls.length]).toEqual([1, 1])
})
