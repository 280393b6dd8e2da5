// How drawings were written until 2010; many papers still have them.
import { attribute, own } from '../../office'
import { typeOf, type Drawn, type Piece, type Place } from './drawn'
import type { Reader } from './readDrawing'

/** Their shapes have numbers. */
const SHAPES: Record<number, string> = {
  ...{ 2: 'roundRect', 3: 'ellipse', 4: 'diamond', 5: 'triangle', 6: 'rtTriangle', 7: 'parallelogram', 8: 'trapezoid' },
  ...{
    9: 'hexagon',
    13: 'rightArrow',
    15: 'homePlate',
    20: 'line',
    32: 'line',
    33: 'bentConnector2',
    34: 'bentConnector3',
  },
  ...{ 55: 'chevron', 66: 'leftArrow', 67: 'downArrow', 68: 'upArrow', 110: 'diamond', 111: 'parallelogram' },
  ...{ 116: 'flowChartTerminator', 117: 'hexagon', 120: 'ellipse', 176: 'roundRect' },
}
const TAGS: Record<string, string> = { oval: 'ellipse', roundrect: 'roundRect', line: 'line' }
const UNITS: Record<string, number> = { pt: 4 / 3, in: 96, cm: 96 / 2.54, mm: 96 / 25.4, pc: 16, px: 1, '': 1 }
const IS_SHAPE = /^(shape|rect|roundrect|oval|line|group|polyline)$/

const pixels = (length = '') => {
  const [, size = '0', unit = ''] = /(-?[\d.]+)\s*(\w*)/.exec(length) ?? []
  return Number(size) * (UNITS[unit] ?? 1)
}
const pair = (text = '') => text.split(',').map(part => pixels(part)) as [number, number]
const colorIn = (text?: string) => /^(#[\da-f]{3,6}|[a-z]+)\b/i.exec(text ?? '')?.[1]
const stylesOf = (shape: Element) =>
  new Map(
    (attribute(shape, 'style') ?? '')
      .split(';')
      .map(one => one.split(':').map(part => part.trim()) as [string, string]),
  )

function placeOf(shape: Element, styles: Map<string, string>): Place {
  const wrap = attribute(own(shape, 'wrap'), 'type')
  const side = (name: string, edge: string) => {
    const align = styles.get(`mso-position-${name}`)
    return {
      from: styles.get(`mso-position-${name}-relative`) ?? 'text',
      align: align === 'absolute' ? undefined : align,
      offset: pixels(styles.get(`margin-${edge}`)) + pixels(styles.get(edge)),
    }
  }
  return {
    flow:
      styles.get('position') !== 'absolute'
        ? 'line'
        : !wrap || wrap === 'none'
          ? 'over'
          : wrap === 'topAndBottom'
            ? 'between'
            : 'beside',
    isBehind: Number(styles.get('z-index')) < 0,
    x: side('horizontal', 'left'),
    y: side('vertical', 'top'),
  }
}

function pieceOf(shape: Element, styles: Map<string, string>, box: Piece, reader: Reader): Piece {
  const type = Number(/_t(\d+)$/.exec(attribute(shape, 'type') ?? '')?.[1] ?? 0)
  const image = own(shape, 'imagedata')
  const turned = pixels(styles.get('rotation')) || 0
  if (image) {
    const path = reader.pathOf(attribute(image, 'id'))
    const isPale = !!attribute(image, 'blacklevel')
    return { ...box, turned, ...(path && typeOf(path) ? { picture: { path, isPale } } : { unseen: '图片' }) }
  }
  const [fill, stroke] = [own(shape, 'fill'), own(shape, 'stroke')]
  const isOff = (name: string) => /^(f|false)$/.test(attribute(shape, name) ?? '')
  const text = attribute(own(shape, 'textpath'), 'string')
  const color = isOff('filled') ? undefined : (colorIn(attribute(shape, 'fillcolor')) ?? 'white')
  if (text) return { ...box, turned, text, fill: color }
  const content = own(shape, 'textbox', 'txbxContent')
  const name = SHAPES[type] ?? TAGS[shape.localName] ?? 'rect'
  const isLine = /^(line|bent)/.test(name)
  const isArrow = (end: string) => !/^(none)?$/.test(attribute(stroke, end) ?? '')
  // an outline of its own can't be told from a rectangle here
  const isFree = shape.localName === 'polyline' || (shape.localName === 'shape' && !type)
  return {
    ...box,
    turned,
    flip: { x: 'flipH', y: 'flipV' }[styles.get('flip') ?? ''] ?? box.flip,
    shape: name,
    fill: isLine || isFree || attribute(fill, 'opacity') === '0' ? undefined : color,
    stroke:
      isOff('stroked') || isFree
        ? undefined
        : {
            color: colorIn(attribute(shape, 'strokecolor')) ?? 'black',
            width: pixels(attribute(shape, 'strokeweight') ?? '.75pt'),
            isDashed: /dash|dot/i.test(attribute(stroke, 'dashstyle') ?? ''),
          },
    arrows: { start: isArrow('startarrow'), end: isArrow('endarrow') },
    box: content && reader.keep(content),
    isUpright: true,
    insets: [4.8, 9.6, 4.8, 9.6],
    anchor: { middle: 'ctr', bottom: 'b' }[styles.get('v-text-anchor') ?? ''],
  }
}

function lineBox(shape: Element): Piece | undefined {
  if (shape.localName !== 'line') return undefined
  const [[x, y], [toX, toY]] = [pair(attribute(shape, 'from')), pair(attribute(shape, 'to'))]
  const flip = [toX < x && 'flipH', toY < y && 'flipV'].filter(Boolean).join()
  return { left: Math.min(x, toX), top: Math.min(y, toY), width: Math.abs(toX - x), height: Math.abs(toY - y), flip }
}

function piecesIn(group: Element, whole: Piece, reader: Reader): Piece[] {
  const [x, y] = pair(attribute(group, 'coordorigin') ?? '0,0')
  const [wide, high] = pair(attribute(group, 'coordsize') ?? '1000,1000')
  const [byX, byY] = [whole.width / (wide || 1), whole.height / (high || 1)]
  return [...group.children]
    .filter(({ localName }) => IS_SHAPE.test(localName))
    .flatMap(shape => {
      const styles = stylesOf(shape)
      const of = (name: string) => pixels(styles.get(name))
      const own = lineBox(shape) ?? { left: of('left'), top: of('top'), width: of('width'), height: of('height') }
      const box = {
        left: whole.left + (own.left - x) * byX,
        top: whole.top + (own.top - y) * byY,
        width: own.width * byX,
        height: own.height * byY,
        flip: own.flip,
      }
      return shape.localName === 'group' ? piecesIn(shape, box, reader) : [pieceOf(shape, styles, box, reader)]
    })
}

export function readVml(holder: Element, reader: Reader): Drawn | undefined {
  const shape = [...holder.children].find(({ localName }) => IS_SHAPE.test(localName))
  if (!shape) return undefined
  const styles = stylesOf(shape)
  const place = placeOf(shape, styles)
  const line = lineBox(shape)
  if (line) {
    place.x.offset += line.left
    place.y.offset += line.top
    place.flow = 'over'
  }
  const width = line?.width ?? pixels(styles.get('width'))
  const height = line?.height ?? pixels(styles.get('height'))
  const box = { left: 0, top: 0, width, height, flip: line?.flip }
  // a rule across the page
  if (attribute(shape, 'hr') === 't')
    return {
      isRule: true,
      width,
      height,
      place: { ...place, flow: 'between' },
      pieces: [{ ...box, shape: 'rect', fill: colorIn(attribute(shape, 'fillcolor')) ?? 'gray' }],
    }
  return {
    width,
    height,
    place,
    pieces: shape.localName === 'group' ? piecesIn(shape, box, reader) : [pieceOf(shape, styles, box, reader)],
  }
}
