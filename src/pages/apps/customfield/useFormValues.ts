import { ref, watch } from 'vue'
import type { FormValues } from '@/model/forms'

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? '') === JSON.stringify(other ?? '')

/** What the user types, over what is stored. Others fill in other fields meanwhile, and neither loses anything. */
export function useFormValues(stored: () => FormValues | undefined) {
  const values = ref<FormValues>({})
  let before: FormValues = {}
  function take(form: FormValues = {}) {
    const typed = Object.entries(values.value).filter(([key, value]) => !isSame(value, before[key]))
    before = { ...form }
    values.value = { ...form, ...Object.fromEntries(typed) }
  }
  watch(stored, take, { immediate: true, flush: 'sync' })
  return values
}
