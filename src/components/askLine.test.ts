import { expect, test, vi } from 'vitest'
import type { PageHandle } from '@/kit/pages'
import { viewService } from '@/services/viewService'
import { askLine } from './askLine'

test.each([
  ['tapped beside', 'close', '新名字', '新名字'],
  ['tapped beside, unchanged', 'close', '旧名字', undefined],
  ['tapped beside, emptied', 'close', ' ', undefined],
  ['cancelled', 'cancel', '新名字', undefined],
])('a name that is kept when the editor is %s', async (_, result, typed, answer) => {
  vi.spyOn(viewService, 'popupCard').mockImplementation((_sender, _view, params) => {
    Object.assign(params!.vars!, { value: typed })
    params!.events!.close!({ result })
  })
  const page = { popups: new Map([['popupLineContainer', {}]]) } as unknown as PageHandle
  const asked = askLine({ title: '标题', value: '旧名字', keepsTyped: true }, page)
  expect(await asked.catch(() => undefined)).toBe(answer)
})
