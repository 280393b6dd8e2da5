import { expect, test, vi } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getProjectEvents } from '@/model/eventLists'
import { $utils } from '@/services'
import { useProjectEvents } from './useProjectEvents'

test('an event that was finished on its own page hides none of the open ones on the next page', async () => {
  const open = Array.from({ length: 15 }, (_, index) => ({ idCode: `${index}`, classCodes: [EventClass.Unfinished] }))
  vi.spyOn($utils.uiService, 'query').mockResolvedValue({ result: [] } as never)
  vi.spyOn($utils.uiService, 'executeBffAction').mockImplementation(async (code, params) => {
    expect(code).toBe(getProjectEvents)
    const { from, size } = (params as { vars: { from: number; size: number } }).vars
    return { result: open.slice(from, from + size) } as never
  })
  const { rows, status, loadMore } = useProjectEvents({ idCode: 'project' })
  await vi.waitFor(() => expect(status.value).toBe('more'))

  open.splice(2, 1)
  rows.value[2]!.classCodes = [EventClass.Finished]
  await loadMore()
  expect(rows.value.map(({ idCode }) => Number(idCode))).toEqual(Array.from({ length: 15 }, (_, index) => index))
})
