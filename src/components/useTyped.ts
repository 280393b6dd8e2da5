import { ref, watch, type Ref } from 'vue'
import { isSame } from '@/model/based'

/**
 * What the user types, over what is stored. He goes on typing while a field that he has left is saved, and others change
 * other fields meanwhile; nobody loses anything.
 */
export function useTyped<Fields extends object>(stored: () => Fields | undefined) {
  const typed = ref({}) as Ref<Fields>
  let before: Partial<Fields> = {}
  function take(fields?: Fields) {
    const changed = Object.entries(typed.value).filter(([key, value]) => !isSame(value, before[key as keyof Fields]))
    before = { ...fields }
    typed.value = { ...fields, ...Object.fromEntries(changed) } as Fields
  }
  watch(stored, take, { immediate: true, flush: 'sync' })
  return typed
}
