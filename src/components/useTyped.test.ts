import { ref } from 'vue'
import { expect, test } from 'vitest'
import type { FormValues } from '@/model/forms'
import { useTyped } from './useTyped'

test('what is typed stays while others fill in the rest', () => {
  const stored = ref<FormValues>({ who: '孙浩然', area: '126.5' })
  const values = useTyped(() => stored.value)
  values.value.who = '周敏'
  stored.value = { who: '孙浩然', area: '130', rest: ['灯具'] }
  expect(values.value).toEqual({ who: '周敏', area: '130', rest: ['灯具'] })

  // saved, and then changed by somebody else
  stored.value = { ...values.value }
  stored.value = { ...stored.value, who: '李晓明' }
  expect(values.value.who).toBe('李晓明')
})
