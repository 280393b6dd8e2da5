import { expect, test } from 'vitest'
import { cutOut, dragged, FRAME, placed } from './cropping'

const area = { width: 390, height: 700 }
const still = { from: { x: 0, y: 0 }, to: { x: 0, y: 0 } }

test.each([
  ['wide', { width: 3900, height: 1000 }],
  ['tall', { width: 500, height: 4000 }],
  ['tiny', { width: 40, height: 30 }],
])('a %s picture fills the frame however it is moved and drawn', (_, picture) => {
  const start = placed(picture, area)
  const places = [
    start,
    dragged(start, picture, area, { from: { x: 0, y: 0 }, to: { x: 9999, y: -9999 } }),
    dragged(start, picture, area, { ...still, factor: 0.001 }),
    dragged(start, picture, area, { from: { x: 90, y: 90 }, to: { x: 0, y: 0 }, factor: 100 }),
  ]
  for (const place of places) {
    const { left, top, width, height } = cutOut(picture, place)
    expect(width).toBe(height)
    expect(Math.min(left, top)).toBeGreaterThan(-0.01)
    expect(left + width).toBeLessThan(picture.width + 0.01)
    expect(top + height).toBeLessThan(picture.height + 0.01)
  }
})

test('what lies under the fingers stays there while they spread', () => {
  const picture = { width: 1000, height: 1000 }
  const point = { x: 60, y: -40 }
  const start = placed(picture, area)
  const zoomed = dragged(start, picture, area, { from: point, to: point, factor: 2 })
  expect(zoomed.scale).toBe(start.scale * 2)
  expect((point.x - zoomed.x) / zoomed.scale).toBeCloseTo((point.x - start.x) / start.scale)
  expect((point.y - zoomed.y) / zoomed.scale).toBeCloseTo((point.y - start.y) / start.scale)
  expect(cutOut(picture, zoomed).width).toBeCloseTo(FRAME / zoomed.scale)
})
