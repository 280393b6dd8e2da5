import { onErrorCaptured, ref, shallowRef, type Component } from 'vue'
import type { PageEntry } from '@/kit/pages'
import { loadedView, loadView } from '@/kit/pages/registry'

/** Errors that leave a hole on the screen, in Vue's words and as the built app shortens them: setup, render, update. */
const HOLE = /^(setup function|render function|component update)$|#runtime-(0|1|15)$/
export const leavesHole = (where: string) => HOLE.test(where)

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

  onErrorCaptured((_error, _component, where) => {
    // after Vue has ended this round of drawing, which may be given up because of the error
    if (leavesHole(where)) queueMicrotask(() => fail('页面出错了'))
  })

  void load()
  return { component, failure, load }
}
