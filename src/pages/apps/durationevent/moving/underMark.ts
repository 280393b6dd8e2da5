import { hideLoading, showLoading } from '@/kit/voices'
import { showFailure } from '@/services/failure'

/** Loads or moves something. The mark is gone before the user is told that it failed. */
export async function underMark(work: () => Promise<unknown>) {
  showLoading('加载中...', { mask: true })
  try {
    await work()
    hideLoading()
  } catch (error) {
    hideLoading()
    showFailure(error)
  }
}
