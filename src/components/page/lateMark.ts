import { hideLoading, showLoading } from '@/kit/voices'

const PATIENCE = 500

/** Shows that the user has to wait, but only when it takes long enough to notice. */
export async function withLateMark<Result>(work: Promise<Result>, ...mark: Parameters<typeof showLoading>) {
  let isShown = false
  const timer = setTimeout(() => {
    isShown = true
    showLoading(...mark)
  }, PATIENCE)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    if (isShown) hideLoading()
  }
}
