import { endingOf } from '@/model/fileKinds'
import { needed } from './late'

export interface Recorded {
  path: string
  name: string
  size: number
}

export interface Recording {
  /** Nothing is recorded any more: by us, at its longest, or since a call took the microphone. */
  ended: Promise<void>
  /** Ends it and hands over the file. */
  stop(): Promise<Recorded>
  /** Ends it, and nothing is left. */
  drop(): void
}

/** Enough for a voice, and quickly sent. */
const RATE = 16_000
const KBPS = 48
const FRAME = 1152

/** Every phone and browser plays MP3, while what they record differs from one to the next. */
async function toMp3(sound: Blob): Promise<Blob> {
  const [{ Mp3Encoder }, decoded] = await Promise.all([
    needed(() => import('@breezystack/lamejs')),
    new OfflineAudioContext(1, 1, RATE).decodeAudioData(await sound.arrayBuffer()),
  ])
  const samples = Int16Array.from(decoded.getChannelData(0), value => value * (value < 0 ? 0x8000 : 0x7fff))
  const encoder = new Mp3Encoder(1, RATE, KBPS)
  const parts: BlobPart[] = []
  for (let at = 0; at < samples.length; at += FRAME)
    parts.push(encoder.encodeBuffer(samples.subarray(at, at + FRAME)) as BlobPart)
  return new Blob([...parts, encoder.flush() as BlobPart], { type: 'audio/mpeg' })
}

export const recorder = {
  /** Listens from now on, for `longest` milliseconds at most. Rejects when the microphone can't be had. */
  async start(longest: number): Promise<Recording> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
    const device = new MediaRecorder(stream)
    const parts: Blob[] = []
    device.ondataavailable = ({ data }) => parts.push(data)
    const ended = new Promise<void>(end => (device.onstop = () => end()))
    device.start()
    const limit = setTimeout(() => end(), longest)
    const end = () => {
      clearTimeout(limit)
      if (device.state !== 'inactive') device.stop()
      stream.getTracks().forEach(track => track.stop())
    }
    return {
      ended,
      async stop() {
        end()
        await ended
        const sound = new Blob(parts, { type: device.mimeType })
        // some iPhones can't read what they have recorded themselves, but play it, as others do
        const file = await toMp3(sound).catch(() => sound)
        return {
          path: URL.createObjectURL(file),
          name: `voice_${Date.now()}.${endingOf(file.type) ?? 'm4a'}`,
          size: file.size,
        }
      },
      drop: end,
    }
  },
}
