/*
 * Checks both ways of reading a code in one test: a stubbed detector that lists the format reads
 * the code itself, and one that lists no format makes the reader fall back to a canvas.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { qrReader } from './qrReader'

afterEach(() => vi.unstubAllGlobals())

test("the phone's own detector reads the code where it knows such codes", async () => {
  class Detector {
    static formats = ['qr_code']
    static getSupportedFormats = async () => Detector.formats
    detect = async (video: unknown) => (video === 'paper' ? [{ rawValue: 'a code' }] : [])
  }
  vi.stubGlobal('BarcodeDetector', Detector)
  const read = await qrReader()
  expect([await read('wall' as never), await read('paper' as never)]).toEqual([undefined, 'a code'])

  // The fallback fetches its context as soon as it is made, before it sees a picture, so an empty
  // object will do.
  const createElement = vi.fn(() => ({ getContext: () => ({}) }))
  vi.stubGlobal('document', { createElement })
  Detector.formats = []
  await qrReader()
  expect(createElement).toHaveBeenCalledWith('canvas')
})
