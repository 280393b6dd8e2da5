import { expect, test } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { accepted } from './pickedFiles'

test('a file that isn’t taken refuses the whole choice, but a message keeps those before it', () => {
  const { toasts } = hearVoices()
  const files = ['a.txt', 'b.exe', 'c.txt'].map(name => ({ path: `blob:${name}`, name, size: 1 }))
  expect(accepted(files)).toEqual([])
  expect(accepted(files, true)).toEqual([files[0]])
  expect(toasts).toEqual(['暂不支持上传exe类型文件', '暂不支持上传exe类型文件'])
})
