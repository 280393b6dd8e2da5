import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import { needed } from '@/kit/late'
import QnLoading from './base/QnLoading.vue'
import PageFailure from './shell/PageFailure.vue'

/** A part of a page that loads when it is first drawn. In its place stands what it waits for: its file, or another try. */
export function lateComponent<Part extends Component>(load: () => Promise<{ default: Part }>) {
  const tryAgain = shallowRef<() => void>()
  const onRetry = () => {
    tryAgain.value?.()
    tryAgain.value = undefined
  }
  return defineAsyncComponent<Part>({
    loader: () => needed(load),
    delay: 0,
    loadingComponent: () =>
      tryAgain.value ? h(PageFailure, { text: '内容加载失败', onRetry }) : h(QnLoading, { late: true }),
    onError: (_error, retry) => (tryAgain.value = retry),
  })
}
