import { hideLoading, showLoading } from '@/kit/voices'
import { showFailure } from '@/services/failure'

/** Runs something under the loading mark, through which no tap goes: a second one would do it twice. */
export async function whileLoading<Result>(work: () => Promise<Result>, title?: string): Promise<Result> {
  showLoading(title, { mask: true })
  try {
    return await work()
  } finally {
    hideLoading()
  }
}

/** The same for whoever only needs to know whether it was done. Of a failure the user has been told. */
export async function underMark(work: () => Promise<unknown>, title?: string, fallback?: string): Promise<boolean> {
  try {
    await whileLoading(work, title)
    return true
  } catch (error) {
    showFailure(error, fallback)
    return false
  }
}
