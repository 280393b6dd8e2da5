import { needed } from './late'

type Shown = HTMLVideoElement | HTMLImageElement
type ReadCode = (shown: Shown) => Promise<string | undefined>

interface Detector {
  new (options: { formats: string[] }): { detect(shown: Shown): Promise<{ rawValue: string }[]> }
  getSupportedFormats(): Promise<string[]>
}

const FORMAT = 'qr_code'

/** Some phones have the detector but not the system service behind it; it knows no formats then. */
async function ownReader(): Promise<ReadCode | undefined> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: Detector }
  const formats = await BarcodeDetector?.getSupportedFormats().catch(() => undefined)
  if (!BarcodeDetector || !formats?.includes(FORMAT)) return undefined
  const detector = new BarcodeDetector({ formats: [FORMAT] })
  return async shown => (await detector.detect(shown))[0]?.rawValue
}

async function drawnReader(): Promise<ReadCode> {
  const { default: read } = await needed(() => import('jsqr'))
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })!
  return async shown => {
    const [width, height] =
      'videoWidth' in shown ? [shown.videoWidth, shown.videoHeight] : [shown.naturalWidth, shown.naturalHeight]
    if (!width) return undefined
    Object.assign(canvas, { width, height })
    pen.drawImage(shown, 0, 0)
    return read(pen.getImageData(0, 0, width, height).data, width, height)?.data
  }
}

/** Reads the QR code that a video or a picture shows: with the phone's own detector where there is one, since it is much quicker. */
export const qrReader = async (): Promise<ReadCode> => (await ownReader()) ?? drawnReader()

export const readPicture = async (picture: HTMLImageElement) => (await qrReader())(picture)
