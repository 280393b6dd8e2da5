import { computed, ref, shallowRef, watch, type Component } from 'vue'
import { loadView } from '@/kit/pages'
import { hasView, loadedView } from '@/kit/pages/registry'
import { BROKEN, onHole } from './onHole'
import { onReconnect } from './onReconnect'

/** A card's name tells it from the pages and dialogs of the same table. */
const CARD_PATH = /^apps\/.+\/(Crd|Ctl)\w+$/

const NOT_LOADED = '内容加载失败'

/**
 * The card at a path, loaded when it is first shown. One that can't be loaded or drawn says so in its own
 * place and leaves everything around it alone.
 */
export function useCard(viewPath: () => string) {
  const component = shallowRef<Component>()
  const isLoading = ref(false)
  const failure = ref('')
  /** where the card stands, or nothing where no card does */
  const place = computed(() => {
    const path = `/pages/${viewPath()}`
    return CARD_PATH.test(viewPath()) && hasView(path) ? path : undefined
  })

  async function load() {
    const wanted = place.value
    component.value = wanted ? loadedView(wanted) : undefined
    failure.value = ''
    isLoading.value = !!wanted && !component.value
    if (!wanted || component.value) return
    try {
      const loaded = await loadView(wanted)
      if (wanted === place.value) component.value = loaded
    } catch (error) {
      console.error(error)
      if (wanted === place.value) failure.value = NOT_LOADED
    }
    if (wanted === place.value) isLoading.value = false
  }

  onHole(() => (failure.value = BROKEN))

  watch(place, load, { immediate: true })
  onReconnect(() => failure.value === NOT_LOADED && load())
  return { place, component, isLoading, failure, load }
}
