import { EventSourceParserStream, type EventSourceMessage } from 'eventsource-parser/stream'
import { network, type HttpRequest } from './http'

type StreamRequest = Pick<HttpRequest, 'url' | 'method' | 'body' | 'headers'> & { signal: AbortSignal }

/** What a server tells bit by bit, as it arrives. An answer in one piece is no stream, and rejects with its text. */
export async function* eventStream({ url, ...call }: StreamRequest): AsyncGenerator<EventSourceMessage> {
  const reply = await network.fetch(url, call)
  if (!reply.body || !reply.headers.get('Content-Type')?.startsWith('text/event-stream'))
    throw new Error(await reply.text())
  const events = reply.body
    .pipeThrough(new TextDecoderStream() as TransformStream<Uint8Array, string>)
    .pipeThrough(new EventSourceParserStream())
    .getReader()
  try {
    while (true) {
      const { done, value } = await events.read()
      if (done) return
      yield value
    }
  } finally {
    events.cancel().catch(() => undefined)
  }
}
