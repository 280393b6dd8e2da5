const isWide = (sign: string) => sign > '\u2e80'

/** About as wide as a phone draws a text in letters of 14 px. */
export function widthOf(text: string): number {
  let width = 0
  let before = ''
  for (const sign of text) {
    width += isWide(sign) ? 14 : /[A-Z%&@mw¥—]/.test(sign) ? 10.5 : /[ijl|'.,:;()[\] ]/.test(sign) ? 4.5 : 8.2
    // some room is left between letters and characters
    if (before && isWide(before) !== isWide(sign)) width += 2
    before = sign
  }
  return width
}
