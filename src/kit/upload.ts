interface Upload {
  url: string
  file: Blob
  headers: Record<string, string>
  /** milliseconds until the file must be there */
  timeout: number
  onProgress?: (percent: number) => void
  /** ends it before its time */
  signal?: AbortSignal
}

/** The one request that tells how far it has come. */
export const uploader = {
  put: ({ url, file, headers, timeout, onProgress, signal }: Upload): Promise<{ status: number }> =>
    new Promise((answered, failed) => {
      const call = new XMLHttpRequest()
      call.open('PUT', url)
      call.timeout = timeout
      for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value)
      call.upload.onprogress = ({ loaded, total }) => total && onProgress?.(Math.round((100 * loaded) / total))
      call.onload = () => answered({ status: call.status })
      signal?.addEventListener('abort', () => call.abort())
      call.onerror = call.ontimeout = call.onabort = () => failed(new Error('上传失败'))
      call.send(file)
    }),
}
