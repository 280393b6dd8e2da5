import type { PageHandle } from '@/kit/pages'
import { hideLoading, showLoading } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

export type RunParams = {
  sender?: PageHandle | null
  object?: Partial<ObjectRecord> | null
  vars?: Record<string, unknown>
}

/** Runs an action and tells its owner how it went. What `fixed` names replaces the same of each run. */
export function useActionRun(fixed: () => RunParams | undefined, notice: (name: string, data: unknown) => void) {
  function completed(run: RunParams): RunParams {
    const own = fixed()
    if (!own) return run
    return { ...run, sender: own.sender ?? run.sender, object: own.object ?? run.object, vars: own.vars ?? {} }
  }

  async function executeAction(action: ActionRecord, run: RunParams = {}) {
    const params = completed(run)
    const isClient = Number(action.functionType) === $utils.DC.FunctionType.Client
    if (!isClient) showLoading('执行中...', { mask: true })
    // what a client action shows is its own
    const hideMark = () => !isClient && hideLoading()
    try {
      const { status, result } = await $utils.uiService.executeAction(action, params)
      hideMark()
      notice('action_succeed', { action, params, status, result })
    } catch (error) {
      hideMark()
      showFailure(error)
      notice('action_failed', { action, params, status: -1, result: error })
    }
  }

  return { executeAction }
}
