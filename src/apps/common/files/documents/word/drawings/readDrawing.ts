import { attribute, isOn, own } from '../../office'
import { colorOf, fillOf, type Theme } from './colors'
import { IN_LINE, typeOf, type Drawn, type Piece, type Place, type Side } from './drawn'

/** What a drawing is read with: the part's own names for pictures, and where its words go. */
export interface Reader {
  theme: Theme
  pathOf(id?: string): string | undefined
  /** takes the words of a box aside, and answers their number */
  keep(content: Element): number
}

const pixels = (emu?: string | null) => Number(emu ?? 0) / 9525

function sideOf(position?: Element): Side {
  const [align, offset] = [own(position, 'align'), own(position, 'posOffset')]
  return {
    from: attribute(position, 'relativeFrom') ?? 'column',
    align: align?.textContent.trim(),
    offset: pixels(offset?.textContent),
  }
}

function placeOf(holder: Element): Place {
  if (holder.localName === 'inline') return IN_LINE
  const wrap = [...holder.children].find(({ localName }) => localName.startsWith('wrap'))?.localName
  return {
    flow: wrap === 'wrapTopAndBottom' ? 'between' : wrap && wrap !== 'wrapNone' ? 'beside' : 'over',
    isBehind: attribute(holder, 'behindDoc') === '1',
    x: sideOf(own(holder, 'positionH')),
    y: sideOf(own(holder, 'positionV')),
  }
}

/** How the coordinates of a group's children become those of the whole. */
interface Scale {
  x: number
  y: number
  wide: number
  high: number
}

function boxOf(transform: Element | undefined, scale: Scale) {
  const [at, size] = [own(transform, 'off'), own(transform, 'ext')]
  return {
    left: scale.x + pixels(attribute(at, 'x')) * scale.wide,
    top: scale.y + pixels(attribute(at, 'y')) * scale.high,
    width: pixels(attribute(size, 'cx')) * scale.wide,
    height: pixels(attribute(size, 'cy')) * scale.high,
    turned: Number(attribute(transform, 'rot') ?? 0) / 60_000,
    flip: ['flipH', 'flipV'].filter(name => attribute(transform, name) === '1').join(),
  }
}

function pictureOf(picture: Element, scale: Scale, reader: Reader): Piece {
  const fill = own(picture, 'blipFill')
  const place = boxOf(own(picture, 'spPr', 'xfrm'), scale)
  // newer programs add a drawing that stays sharp, and keep a picture of it
  const path = reader.pathOf(attribute(own(fill, 'blip'), 'embed'))
  if (!path || !typeOf(path)) return { ...place, unseen: '图片' }
  const cut = own(fill, 'srcRect')
  const crop = ['t', 'r', 'b', 'l'].map(side => Number(attribute(cut, side) ?? 0) / 100_000)
  return { ...place, picture: { path, crop: crop.some(part => part > 0) ? crop : undefined } }
}

function shapeOf(shape: Element, scale: Scale, reader: Reader): Piece {
  const { theme } = reader
  const [properties, style] = [own(shape, 'spPr'), own(shape, 'style')]
  const [line, geometry] = [own(properties, 'ln'), own(properties, 'prstGeom')]
  const content = own(shape, 'txbx', 'txbxContent')
  const settings = own(shape, 'bodyPr')
  const styled = (name: string) =>
    Number(attribute(own(style, name), 'idx') ?? 0) ? colorOf(own(style, name), theme) : undefined
  const color = own(line, 'noFill') ? undefined : (fillOf(line, theme) ?? styled('lnRef'))
  const isArrow = (end: string) => !/^(none)?$/.test(attribute(own(line, end), 'type') ?? '')
  const round = /(\d+)/.exec(attribute(own(geometry, 'avLst', 'gd'), 'fmla') ?? '')?.[1]
  return {
    ...boxOf(own(properties, 'xfrm'), scale),
    shape: attribute(geometry, 'prst') ?? 'rect',
    round: round ? Number(round) / 100_000 : undefined,
    fill: own(properties, 'noFill') ? undefined : (fillOf(properties, theme) ?? styled('fillRef')),
    stroke: color
      ? {
          color,
          width: pixels(attribute(line, 'w') ?? '9525') || 1,
          isDashed: !/^(solid)?$/.test(attribute(own(line, 'prstDash')) ?? ''),
        }
      : undefined,
    arrows: { start: isArrow('headEnd'), end: isArrow('tailEnd') },
    box: content && reader.keep(content),
    insets: ['tIns', 'rIns', 'bIns', 'lIns'].map((name, at) =>
      pixels(attribute(settings, name) ?? (at % 2 ? '91440' : '45720')),
    ),
    anchor: attribute(settings, 'anchor'),
    isFitting: !!own(settings, 'spAutoFit'),
  }
}

function piecesOf(graphic: Element, scale: Scale, whole: Piece, reader: Reader): Piece[] {
  const name = graphic.localName
  if (name === 'pic') return [pictureOf(graphic, scale, reader)]
  if (name === 'wsp') return [shapeOf(graphic, scale, reader)]
  if (name === 'chart') return [{ ...whole, unseen: '图表', chart: reader.pathOf(attribute(graphic, 'id')) }]
  if (name === 'relIds') return [{ ...whole, unseen: '图示' }]
  if (/^(wgp|grpSp|wpc)$/.test(name)) {
    const transform = own(graphic, 'grpSpPr', 'xfrm')
    const box = transform ? boxOf(transform, scale) : whole
    const [start, inner] = [own(transform, 'chOff'), own(transform, 'chExt')]
    const wide = box.width / (pixels(attribute(inner, 'cx')) || box.width) || 1
    const high = box.height / (pixels(attribute(inner, 'cy')) || box.height) || 1
    const inside = {
      x: box.left - pixels(attribute(start, 'x')) * wide,
      y: box.top - pixels(attribute(start, 'y')) * high,
      wide,
      high,
    }
    return [...graphic.children].flatMap(child => piecesOf(child, inside, whole, reader))
  }
  return name === 'graphicFrame'
    ? [
        {
          ...boxOf(own(graphic, 'xfrm'), scale),
          unseen: '图表',
          chart: reader.pathOf(attribute(own(graphic, 'graphic', 'graphicData', 'chart'), 'id')),
        },
      ]
    : []
}

export function readDrawing(drawing: Element, reader: Reader): Drawn | undefined {
  const holder = own(drawing, 'inline') ?? own(drawing, 'anchor')
  const data = own(holder, 'graphic', 'graphicData')
  if (!holder || !data || isOn(own(holder, 'docPr', 'hidden'))) return undefined
  const extent = own(holder, 'extent')
  const [width, height] = [pixels(attribute(extent, 'cx')), pixels(attribute(extent, 'cy'))]
  const whole = { left: 0, top: 0, width, height }
  const pieces = [...data.children].flatMap(graphic => {
    const found = piecesOf(graphic, { x: 0, y: 0, wide: 1, high: 1 }, whole, reader)
    // alone, it fills its place; where it stood in another drawing says nothing here
    return found.length === 1 && !/^(wgp|wpc)$/.test(graphic.localName) ? [{ ...found[0]!, ...whole }] : found
  })
  const [only] = pieces
  // in a line, what lies on its side takes the room of its height
  if (holder.localName === 'inline' && pieces.length === 1 && Math.abs(((only!.turned ?? 0) % 180) - 90) < 45) {
    const moved = { ...only!, left: (height - width) / 2, top: (width - height) / 2 }
    return { width: height, height: width, place: IN_LINE, pieces: [moved] }
  }
  return { width, height, place: placeOf(holder), pieces }
}
