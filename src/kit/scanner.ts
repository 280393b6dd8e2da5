import { needed } from './late'
import { insecureAdvice } from './secure'
import { ask, toast } from './voices'

export interface ScanResult {
  scanType: string
  result: string
}

const problems: Record<string, string> = {
  NotAllowedError: '没有相机权限，请允许后重试',
  Failure: '请稍后再试',
}

let isOpen = false

export const scanner = {
  /** What the camera sees, over the whole screen. Rejects when the user closes it, or when there is no camera to use. */
  async scan(): Promise<ScanResult> {
    // who taps again while it opens would have to close it twice
    if (isOpen) return new Promise((_, closed) => closed())
    isOpen = true
    try {
      const result = await ask(async on => {
        const { openScanner } = await needed(() => import('./scannerScreen'))
        return on.untilDismissed(openScanner())
      })
      return { scanType: 'QR_CODE', result }
    } catch (error) {
      if (error instanceof Error) toast(insecureAdvice || (problems[error.name] ?? '无法使用相机'), { duration: 2500 })
      throw error
    } finally {
      isOpen = false
    }
  },
}
