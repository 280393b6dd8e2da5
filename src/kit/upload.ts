interface Upload {
  url: string
  file: Blob
  headers: Record<string, string>
  /** milliseconds until the file must be there */
  timeout: number
  /** how long nothing may move before the line counts as dead, in milliseconds */
  silence: number
  onProgress?: (percent: number) => void
  /** ends it before its time */
  signal?: AbortSignal
}

/** The line broke, or has swallowed the file without an error. */
export class LineLost extends Error {}

/** The one request that tells how far it has come. */
export const uploader = {
  put: ({ url, file, headers, timeout, silence, onProgress, signal }: Upload): Promise<{ status: number }> =>
    new Promise((answered, failed) => {
      const call = new XMLHttpRequest()
      const begun = Date.now()
      let quiet: ReturnType<typeof setTimeout> | undefined
      function moved() {
        clearTimeout(quiet)
        // a proxy may take the whole file first, and then be as long on its way with it
        quiet = setTimeout(giveUp, Math.max(silence, Date.now() - begun))
      }
      function giveUp() {
        failed(new LineLost('上传失败'))
        call.abort()
      }
      call.open('PUT', url)
      call.timeout = timeout
      for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value)
      call.upload.onprogress = ({ loaded, total }) => {
        moved()
        if (total) onProgress?.(Math.round((100 * loaded) / total))
      }
      call.onload = () => answered({ status: call.status })
      signal?.addEventListener('abort', () => call.abort())
      call.onerror = () => failed(new LineLost('上传失败'))
      call.ontimeout = call.onabort = () => failed(new Error('上传失败'))
      call.onloadend = () => clearTimeout(quiet)
      moved()
      call.send(file)
    }),
}
