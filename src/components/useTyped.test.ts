// @vitest-environment jsdom
import { ref } from 'vue'
import { expect, test } from 'vitest'
import type { FormValues } from '@/model/forms'
import { useTyped } from './useTyped'

test('what is typed stays while others fill in the rest', () => {
  const stored = ref<FormValues>({ who: '孙浩然', area: '126.5', rest: ['墙面'] })
  const { typed: values, begun } = useTyped(() => stored.value)
  Object.assign(values.value, { who: '周敏', rest: [] })
  stored.value = { who: '赵一帆', area: '130', rest: ['墙面', '灯具'] }
  expect(values.value).toEqual({ who: '周敏', area: '130', rest: ['灯具'] })
  // whoever saves a word is told of what others have made of the one that he found
  expect(begun()).toEqual({ who: '孙浩然', area: '130', rest: ['墙面', '灯具'] })

  // saved, and then changed by somebody else
  stored.value = { ...values.value }
  stored.value = { ...stored.value, who: '李晓明' }
  expect(values.value.who).toBe('李晓明')
})
