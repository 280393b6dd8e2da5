import { expect, test } from 'vitest'
import type { DEvent } from '@/model/events'
import { useEventCards } from './useEventCards'

test('a card goes on with its own record when the list is read again, and the next one has the focus when it goes', async () => {
  let answer: DEvent[] = ['一', '二', '三'].map(title => ({ idCode: title, title }))
  const list = useEventCards(async () => answer)
  await list.reload()
  const second = list.rows.value[1]!
  answer = [{ idCode: '新', title: '新' }, ...answer.map(event => ({ ...event, title: `${event.title}改` }))]
  await list.reload()
  expect(list.rows.value[2]).toBe(second)
  expect(list.rows.value.map(({ title }) => title)).toEqual(['新', '一改', '二改', '三改'])

  list.remove(second)
  expect(list.focusId.value).toBe('三')
  list.remove({ idCode: '三' })
  expect(list.focusId.value).toBe('一')
})
