import { toCanvas } from 'qrcode'
import { assetUrl } from '@/kit/assets'
import { loadPicture } from '@/kit/pictures'
import type { ShareRecord } from '@/model/shares'
import { linesAt, settingsOf } from './posterRules'

/** Pixels for each of the screen's, so that a printed poster is sharp. */
const SHARPNESS = 3
const CODE_TOP = 100
const CODE_MARGIN = 10
const LOGO = 40
const TEXT_EDGE = 60

/** A picture that can't be had is left out. */
const pictureOf = (address?: string) =>
  address ? loadPicture(assetUrl(address)).catch(() => undefined) : Promise.resolve(undefined)

interface Poster {
  share: ShareRecord
  /** what the code says */
  text: string
  logo?: string
}

/** Draws a share in the size that its canvas has on the screen. `isLate` tells that a newer drawing has begun. */
export async function drawPoster(canvas: HTMLCanvasElement, { share, text, logo }: Poster, isLate: () => boolean) {
  const { clientWidth: width, clientHeight: height } = canvas
  const { backgroundColor, title, remark, showLogo } = settingsOf(share)
  const side = width * 0.75
  const codeSide = side - 2 * CODE_MARGIN
  const [background, mark, code] = await Promise.all([
    pictureOf(share.bgImageUrl),
    pictureOf(showLogo ? logo : ''),
    // the logo hides its middle
    toCanvas(text, { width: codeSide * SHARPNESS, margin: 0, errorCorrectionLevel: 'Q' }),
  ])
  if (isLate()) return

  Object.assign(canvas, { width: width * SHARPNESS, height: height * SHARPNESS })
  const context = canvas.getContext('2d')!
  context.scale(SHARPNESS, SHARPNESS)
  context.fillStyle = backgroundColor
  context.fillRect(0, 0, width, height)
  if (background) context.drawImage(background, 0, 0, width, height)

  const left = (width - side) / 2
  context.fillStyle = 'white'
  context.fillRect(left, CODE_TOP, side, side)
  context.drawImage(code, left + CODE_MARGIN, CODE_TOP + CODE_MARGIN, codeSide, codeSide)
  if (mark) context.drawImage(mark, (width - LOGO) / 2, CODE_TOP + (side - LOGO) / 2, LOGO, LOGO)

  context.textAlign = 'center'
  for (const [written, font, anchor] of [
    [share.title, title, TEXT_EDGE],
    [share.remark, remark, height - TEXT_EDGE],
  ] as const) {
    context.fillStyle = font.color
    context.font = `${font.fontSize}px ${getComputedStyle(canvas).fontFamily}`
    for (const { line, y } of linesAt(anchor, written ?? '', font)) context.fillText(line, width / 2, y, width - 24)
  }
}
