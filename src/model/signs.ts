const segmenter = new Intl.Segmenter('zh', { granularity: 'grapheme' })

/** What a reader takes for one sign, however many codes it has: 𠮷, 👍🏽, 👨‍👩‍👧. */
export const signsOf = (text: string) => Array.from(segmenter.segment(text), ({ segment }) => segment)

/** The beginning of a text, of at most so many codes, that ends with a whole sign. */
export function beginningOf(text: string, most: number) {
  if (text.length <= most) return text
  let end = 0
  for (const { index, segment } of segmenter.segment(text.slice(0, most * 2))) {
    if (index + segment.length > most) break
    end = index + segment.length
  }
  return text.slice(0, end)
}

/** Digits and signs as a Chinese keyboard may write them: １２３，４５６。７ is 123,456.7. */
export const halfWidth = (text: string) =>
  text
    .replace(/[！-～]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replaceAll('　', ' ')
    .replaceAll('。', '.')
