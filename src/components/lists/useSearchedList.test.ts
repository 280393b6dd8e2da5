import { ref } from 'vue'
import { expect, test } from 'vitest'
import { useSearchedList } from './useSearchedList'

test('the next page belongs to the text that was searched for', async () => {
  const text = ref('门店')
  const { reload, loadMore, rows } = useSearchedList(
    text,
    async (from, searched) => [{ idCode: `${searched} ${from}` }],
    1,
  )
  await reload()
  text.value = '门店翻新'
  await loadMore()
  expect(rows.value.map(({ idCode }) => idCode)).toEqual(['门店 0', '门店 1'])
  await reload()
  expect(rows.value.map(({ idCode }) => idCode)).toEqual(['门店翻新 0'])
})
