import { randomInt } from 'node:crypto'
import { crc32, deflateSync } from 'node:zlib'

const WIDTH = 120
const HEIGHT = 40
/** without characters that are taken for each other */
const GLYPHS: Record<string, string[]> = {
  2: ['01110', '10001', '00001', '00110', '01000', '10000', '11111'],
  3: ['11110', '00001', '00001', '01110', '00001', '00001', '11110'],
  4: ['00010', '00110', '01010', '10010', '11111', '00010', '00010'],
  6: ['01110', '10000', '10000', '11110', '10001', '10001', '01110'],
  7: ['11111', '00001', '00010', '00100', '01000', '01000', '01000'],
  9: ['01110', '10001', '10001', '01111', '00001', '00001', '01110'],
  A: ['01110', '10001', '10001', '11111', '10001', '10001', '10001'],
  E: ['11111', '10000', '10000', '11110', '10000', '10000', '11111'],
  H: ['10001', '10001', '10001', '11111', '10001', '10001', '10001'],
  K: ['10001', '10010', '10100', '11000', '10100', '10010', '10001'],
  N: ['10001', '11001', '10101', '10011', '10001', '10001', '10001'],
  X: ['10001', '10001', '01010', '00100', '01010', '10001', '10001'],
}

function chunk(type: string, data: Buffer) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const frame = Buffer.alloc(body.length + 8)
  frame.writeUInt32BE(data.length)
  body.copy(frame, 4)
  frame.writeUInt32BE(crc32(body) >>> 0, body.length + 4)
  return frame
}

/** A grey PNG; browsers show it whatever type it is announced as. */
function png(pixels: Uint8Array) {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(WIDTH)
  header.writeUInt32BE(HEIGHT, 4)
  header[8] = 8
  const rows = Buffer.alloc((WIDTH + 1) * HEIGHT)
  for (let y = 0; y < HEIGHT; y++) rows.set(pixels.subarray(y * WIDTH, (y + 1) * WIDTH), y * (WIDTH + 1) + 1)
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** Four characters on a wave, with specks and two lines across. */
export function makeImageCode(): { text: string; picture: Buffer } {
  const names = Object.keys(GLYPHS)
  const text = Array.from({ length: 4 }, () => names[randomInt(names.length)]!).join('')
  const pixels = new Uint8Array(WIDTH * HEIGHT).fill(246)
  const phase = randomInt(628) / 100
  const put = (x: number, y: number, grey: number) => {
    const at = [Math.round(x), Math.round(y + 3 * Math.sin(x / 11 + phase))] as const
    if (at[0] >= 0 && at[0] < WIDTH && at[1] >= 0 && at[1] < HEIGHT) pixels[at[1] * WIDTH + at[0]] = grey
  }
  ;[...text].forEach((name, n) => {
    const [left, top, slant] = [10 + n * 27, 7 + randomInt(5), (randomInt(7) - 3) / 10]
    for (let y = 0; y < 21; y++) {
      for (let x = 0; x < 15; x++) {
        if (GLYPHS[name]![Math.floor(y / 3)]![Math.floor(x / 3)] === '1')
          put(left + x + slant * (10 - y), top + y, 60 + n * 10)
      }
    }
  })
  for (let n = 0; n < 160; n++) put(randomInt(WIDTH), randomInt(HEIGHT), 120 + randomInt(100))
  for (const start of [randomInt(HEIGHT), randomInt(HEIGHT)]) {
    const rise = (randomInt(60) - 30) / WIDTH
    for (let x = 0; x < WIDTH; x++) put(x, start + x * rise, 130)
  }
  return { text, picture: png(pixels) }
}
