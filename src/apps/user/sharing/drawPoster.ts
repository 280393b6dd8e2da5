import type { ShareRecord } from '@/model/shares'
import { codePicture, pictureOf, SHARPNESS } from './codePicture'
import { linesAt, settingsOf } from './posterRules'

const CODE_TOP = 100
const CODE_MARGIN = 10
const TEXT_EDGE = 60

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
  const [background, code] = await Promise.all([
    pictureOf(share.bgImageUrl),
    codePicture({ text, side: codeSide, logo: showLogo ? logo : undefined }),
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
