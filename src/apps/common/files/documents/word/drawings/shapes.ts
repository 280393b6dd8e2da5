type Point = [x: number, y: number]

/** Corners of shapes, as parts of their width and height. */
const CORNERS: Record<string, Point[]> = {
  triangle: [
    [0.5, 0],
    [1, 1],
    [0, 1],
  ],
  rtTriangle: [
    [0, 0],
    [1, 1],
    [0, 1],
  ],
  diamond: [
    [0.5, 0],
    [1, 0.5],
    [0.5, 1],
    [0, 0.5],
  ],
  parallelogram: [
    [0.2, 0],
    [1, 0],
    [0.8, 1],
    [0, 1],
  ],
  trapezoid: [
    [0.2, 0],
    [0.8, 0],
    [1, 1],
    [0, 1],
  ],
  hexagon: [
    [0.2, 0],
    [0.8, 0],
    [1, 0.5],
    [0.8, 1],
    [0.2, 1],
    [0, 0.5],
  ],
  homePlate: [
    [0, 0],
    [0.8, 0],
    [1, 0.5],
    [0.8, 1],
    [0, 1],
  ],
  chevron: [
    [0, 0],
    [0.8, 0],
    [1, 0.5],
    [0.8, 1],
    [0, 1],
    [0.2, 0.5],
  ],
  rightArrow: [
    [0, 0.25],
    [0.6, 0.25],
    [0.6, 0],
    [1, 0.5],
    [0.6, 1],
    [0.6, 0.75],
    [0, 0.75],
  ],
  leftArrow: [
    [1, 0.25],
    [0.4, 0.25],
    [0.4, 0],
    [0, 0.5],
    [0.4, 1],
    [0.4, 0.75],
    [1, 0.75],
  ],
  downArrow: [
    [0.25, 0],
    [0.25, 0.6],
    [0, 0.6],
    [0.5, 1],
    [1, 0.6],
    [0.75, 0.6],
    [0.75, 0],
  ],
  upArrow: [
    [0.25, 1],
    [0.25, 0.4],
    [0, 0.4],
    [0.5, 0],
    [1, 0.4],
    [0.75, 0.4],
    [0.75, 1],
  ],
}
CORNERS.flowChartDecision = CORNERS.diamond!
CORNERS.flowChartInputOutput = CORNERS.parallelogram!
CORNERS.flowChartPreparation = CORNERS.hexagon!

const LINES: Record<string, Point[]> = {
  line: [
    [0, 0],
    [1, 1],
  ],
  straightConnector1: [
    [0, 0],
    [1, 1],
  ],
  bentConnector2: [
    [0, 0],
    [1, 0],
    [1, 1],
  ],
  bentConnector3: [
    [0, 0],
    [0.5, 0],
    [0.5, 1],
    [1, 1],
  ],
  curvedConnector3: [
    [0, 0],
    [0.5, 0],
    [0.5, 1],
    [1, 1],
  ],
}
export const isLine = (shape = '') => shape in LINES

const draw = (points: Point[]) =>
  points.map(([x, y], at) => `${at ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('')

/** The outline of a shape; what has no own one here is a rectangle. */
export function outlineOf(shape: string, width: number, height: number, round = 0.167): string {
  const corners = LINES[shape] ?? CORNERS[shape]
  if (corners) return draw(corners.map(([x, y]) => [x * width, y * height])) + (isLine(shape) ? '' : 'Z')
  const isEllipse = /^(ellipse|flowChartConnector)$/.test(shape)
  const least = Math.min(width, height)
  const isRound = /^round|^flowChartAlternate/.test(shape)
  const radius = shape === 'flowChartTerminator' ? least / 2 : isRound ? least * round : 0
  const [x, y] = isEllipse ? [width / 2, height / 2] : [radius, radius]
  if (!x)
    return (
      draw([
        [0, 0],
        [width, 0],
        [width, height],
        [0, height],
      ]) + 'Z'
    )
  const arc = (toX: number, toY: number) => `A${x} ${y} 0 0 1 ${toX} ${toY}`
  return `M${x} 0H${width - x}${arc(width, y)}V${height - y}${arc(width - x, height)}H${x}${arc(0, height - y)}V${y}${arc(x, 0)}Z`
}

/** The head of an arrow at either end of a line. */
export function headOf(shape: string, width: number, height: number, end: 'start' | 'end', thick: number): string {
  const points = (LINES[shape] ?? LINES.line!).map(([x, y]): Point => [x * width, y * height])
  const [tip, before] = (end === 'end' ? points.slice(-2).reverse() : points.slice(0, 2)) as [Point, Point]
  const angle = Math.atan2(tip[1] - before[1], tip[0] - before[0])
  const size = 5 + thick * 2.5
  const corner = (turn: number): Point => [
    tip[0] - size * Math.cos(angle + turn),
    tip[1] - size * Math.sin(angle + turn),
  ]
  return `${draw([tip, corner(0.4), corner(-0.4)])}Z`
}
