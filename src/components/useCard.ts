import { computed, onErrorCaptured, ref, shallowRef, watch, type Component } from 'vue'
import { loadView } from '@/kit/pages'
import { leavesHole } from './shell/usePageContent'
import { findCard } from './cardTable'
import { onReconnect } from './onReconnect'

const NOT_LOADED = '内容加载失败'

/**
 * The card at a path, loaded when it is first shown. A card that isn't built yet stays empty; one that can't be loaded
 * or drawn says so in its own place and leaves everything around it alone.
 */
export function useCard(viewPath: () => string) {
  const component = shallowRef<Component>()
  const isLoading = ref(false)
  const failure = ref('')
  const row = computed(() => findCard(viewPath()))

  async function load() {
    const wanted = row.value
    component.value = undefined
    failure.value = ''
    isLoading.value = !!wanted
    if (!wanted) return
    try {
      const loaded = await loadView(wanted.file)
      if (wanted === row.value) component.value = loaded
    } catch (error) {
      console.error(error)
      if (wanted === row.value) failure.value = NOT_LOADED
    }
    if (wanted === row.value) isLoading.value = false
  }

  onErrorCaptured((error, _component, where) => {
    if (!leavesHole(where)) return
    console.error(error)
    // after Vue has ended this round of drawing, which may be given up because of the error
    queueMicrotask(() => (failure.value = '内容出错了'))
    return false
  })

  watch(row, load, { immediate: true })
  onReconnect(() => failure.value === NOT_LOADED && load())
  return { row, component, isLoading, failure, load }
}
