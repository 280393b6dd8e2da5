import { network } from './http'

/**
 * A line may swallow a file without an error. What is awaited with this signal ends once nothing has been heard for as long
 * as a dead line takes to tell; a limit for the whole time would end large files on slow lines.
 */
export function watchSilence() {
  const call = new AbortController()
  let quiet: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(quiet)
  function hear() {
    stop()
    quiet = setTimeout(() => call.abort(new Error('下载失败')), 3 * network.silence)
  }
  hear()
  return { signal: call.signal, hear, stop }
}
