import { hideLoading, showLoading } from '@/kit/voices'
import { $utils } from '@/services'

/** Runs calls under the loading mark. Whether they worked; `failed` tells the user if not, once the mark is gone. */
export async function underMark(calls: () => Promise<unknown>, failed: (error: unknown) => void): Promise<boolean> {
  showLoading(undefined, { mask: true })
  try {
    await calls()
    hideLoading()
    return true
  } catch (error) {
    hideLoading()
    $utils.qnLogs.log('AI助手', error)
    failed(error)
    return false
  }
}
