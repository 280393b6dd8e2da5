import { toCanvas } from 'qrcode'
import { assetUrl } from '@/kit/assets'
import { loadPicture } from '@/kit/pictures'

/** Pixels for each of the screen's, so that a printed code is sharp. */
export const SHARPNESS = 3
const LOGO = 40

/** A picture that can't be had is left out. */
export const pictureOf = (address?: string) =>
  address ? loadPicture(assetUrl(address)).catch(() => undefined) : Promise.resolve(undefined)

interface Code {
  text: string
  side: number
  logo?: string
  /** the white edge, in squares of the code */
  margin?: number
}

/** A code to scan. Its logo hides the middle, which the others make up for. */
export async function codePicture({ text, side, logo, margin = 0 }: Code) {
  const [canvas, mark] = await Promise.all([
    toCanvas(text, { width: side * SHARPNESS, margin, errorCorrectionLevel: 'Q' }),
    pictureOf(logo),
  ])
  const size = LOGO * SHARPNESS
  const place = (canvas.width - size) / 2
  if (mark) canvas.getContext('2d')!.drawImage(mark, place, place, size, size)
  return canvas
}
