type ReadCode = (video: HTMLVideoElement) => Promise<string | undefined>

interface Detector {
  new (options: { formats: string[] }): { detect(video: HTMLVideoElement): Promise<{ rawValue: string }[]> }
  getSupportedFormats(): Promise<string[]>
}

const FORMAT = 'qr_code'

/** Some phones have the detector but not the system service behind it; it knows no formats then. */
async function ownReader(): Promise<ReadCode | undefined> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: Detector }
  const formats = await BarcodeDetector?.getSupportedFormats().catch(() => undefined)
  if (!BarcodeDetector || !formats?.includes(FORMAT)) return undefined
  const detector = new BarcodeDetector({ formats: [FORMAT] })
  return async video => (await detector.detect(video))[0]?.rawValue
}

async function drawnReader(): Promise<ReadCode> {
  const { default: read } = await import('jsqr')
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })!
  return async video => {
    const { videoWidth: width, videoHeight: height } = video
    if (!width) return undefined
    Object.assign(canvas, { width, height })
    pen.drawImage(video, 0, 0)
    return read(pen.getImageData(0, 0, width, height).data, width, height)?.data
  }
}

/** Reads the QR code that a video shows: with the phone's own detector where there is one, since it is much quicker. */
export const qrReader = async (): Promise<ReadCode> => (await ownReader()) ?? drawnReader()
