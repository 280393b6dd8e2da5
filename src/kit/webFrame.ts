/** Hears what the web page in a frame says, and nobody else's messages. Returns what stops it. */
export function onFrameMessage(frame: () => HTMLIFrameElement | null, hear: (message: unknown) => void): () => void {
  const listen = ({ source, data }: MessageEvent) => {
    if (source && source === frame()?.contentWindow) hear(data)
  }
  addEventListener('message', listen)
  return () => removeEventListener('message', listen)
}
