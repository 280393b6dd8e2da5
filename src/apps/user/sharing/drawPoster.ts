import type { ShareRecord } from '@/model/shares'
import { codePicture, pictureOf, SHARPNESS } from './codePicture'
import { fitted, settingsOf } from './posterRules'

const CODE_TOP = 100
const CODE_MARGIN = 10
const TEXT_EDGE = 60
/** between the code and a text */
const TEXT_GAP = 8

interface Poster {
  share: ShareRecord
  /** what the code says */
  text: string
  logo?: string
}

/** Of the window, whatever room the canvas has there: a saved poster looks the same from everywhere. */
const sizeHere = () => {
  const width = Math.min(innerWidth * 0.8, 340)
  return { width, height: Math.max(innerHeight * 0.6, width * 1.5) }
}

/** Draws a share three times as large as a phone shows it. `isLate` tells that a newer drawing has begun. */
export async function drawPoster(canvas: HTMLCanvasElement, { share, text, logo }: Poster, isLate: () => boolean) {
  const { width, height } = sizeHere()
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
  const { fontFamily } = getComputedStyle(canvas)
  const setSize = (size: number) => (context.font = `${size}px ${fontFamily}`)
  const widthOf = (line: string, size: number) => {
    setSize(size)
    return context.measureText(line).width
  }
  const above = { anchor: TEXT_EDGE, top: 0, bottom: CODE_TOP - TEXT_GAP }
  const below = { anchor: height - TEXT_EDGE, top: CODE_TOP + side + TEXT_GAP, bottom: height }
  for (const [written, font, place] of [
    [share.title, title, above],
    [share.remark, remark, below],
  ] as const) {
    const { fontSize, lines } = fitted(written ?? '', font, { ...place, width: width - 24 }, widthOf)
    context.fillStyle = font.color
    setSize(fontSize)
    for (const { line, y } of lines) context.fillText(line, width / 2, y)
  }
}
