import { ref, shallowRef, type Component } from 'vue'
import type { PageEntry } from '@/kit/pages'
import { onHole } from '../onHole'
import { loadedView, loadView } from '@/kit/pages/registry'

/** Loads the page's component, and says so when it can't be had or drawn. */
export function usePageContent(page: PageEntry) {
  const component = shallowRef<Component>()
  const failure = ref('')

  async function load() {
    failure.value = ''
    component.value = undefined
    try {
      component.value = loadedView(page.handle.route) ?? (await loadView(page.handle.route))
    } catch (error) {
      console.error(error)
      fail('页面加载失败')
    }
  }

  function fail(text: string) {
    failure.value = text
    page.stands()
  }

  onHole(() => fail('页面出错了'), true)

  void load()
  return { component, failure, load }
}
