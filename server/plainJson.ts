const escaped = (sign: string) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`

/** A phone reads a long list a quarter faster when it is plain ASCII, so names and words are written by their numbers. */
function plain(text: string) {
  // each such sign takes two bytes or three
  const others = Buffer.byteLength(text) - text.length
  // an article would only grow
  if (!others || others > text.length / 2) return Buffer.from(text)
  return Buffer.from(text.replace(/[\u0080-\uffff]/g, escaped), 'latin1')
}

/** So many rows are written at once. */
const MANY = 100
/** Lists stand no deeper in an answer than the lines of an event's contents. */
const DEEPEST = 7

const isLong = (value: unknown, depth: number): boolean =>
  typeof value === 'object' &&
  value !== null &&
  depth > 0 &&
  ((Array.isArray(value) && value.length > MANY) || Object.values(value).some(inner => isLong(inner, depth - 1)))

/** The JSON of a record in pieces. */
function* pieces(value: unknown, depth = DEEPEST): Generator<string> {
  if (!isLong(value, depth)) return yield JSON.stringify(value) ?? 'null'
  const isList = Array.isArray(value)
  let before = isList ? '[' : '{'
  for (const [name, inner] of Object.entries(value as object)) {
    if (inner === undefined && !isList) continue
    yield isList ? before : `${before}${JSON.stringify(name)}:`
    yield* pieces(inner, depth - 1)
    before = ','
  }
  yield isList ? ']' : '}'
}

const PIECE = 100_000

/** A record as a phone reads it soonest. One with thousands of rows is written with rests, since it takes long. */
export function* plainJson(record: unknown): Generator<void, Buffer<ArrayBuffer>> {
  const done: Buffer<ArrayBuffer>[] = []
  let text = ''
  for (const piece of pieces(record)) {
    text += piece
    if (text.length < PIECE) continue
    done.push(plain(text))
    text = ''
    yield
  }
  return Buffer.concat([...done, plain(text)])
}
