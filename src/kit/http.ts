export interface HttpRequest {
  url: string
  method?: string
  body?: BodyInit | null
  headers?: Record<string, string>
  /** milliseconds until the whole answer must be here */
  timeout?: number
  responseType?: 'json' | 'arraybuffer' | 'text'
  /** The answer begins to come. */
  onHeard?: () => void
}

export interface HttpReply {
  status: number
  data: unknown
}

/** The way out of the device; tests put a server of their own here. */
export const network = {
  fetch: (url: string, options: RequestInit): Promise<Response> => fetch(url, options),
  /** how long to wait before each further try, in milliseconds */
  pauses: [300, 1000, 2500],
  /** how long nothing at all may be heard before another try is sent beside the first */
  silence: 10_000,
}

/** A proxy on the way may answer with a web page where data was asked: then the text is handed back as it came. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Rejects only when nobody answered (no network, or too late); what an answer means is the caller's business. */
export async function request(call: HttpRequest): Promise<HttpReply> {
  const { url, method = 'GET', body, headers, timeout = 60_000, responseType = 'json', onHeard } = call
  const reply = await network.fetch(url, { method, body, headers, signal: AbortSignal.timeout(timeout) })
  onHeard?.()
  if (responseType === 'arraybuffer') return { status: reply.status, data: await reply.arrayBuffer() }
  const text = await reply.text()
  return { status: reply.status, data: responseType === 'json' ? parse(text) : text }
}
