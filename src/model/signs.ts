const segmenter = new Intl.Segmenter('zh', { granularity: 'grapheme' })

/** What a reader takes for one sign, however many codes it has: 𠮷, 👍🏽, 👨‍👩‍👧. */
export const signsOf = (text: string) => Array.from(segmenter.segment(text), ({ segment }) => segment)

/** Digits and signs as a Chinese keyboard may write them: １２３，４５６。７ is 123,456.7. */
export const halfWidth = (text: string) =>
  text
    .replace(/[！-～]/g, sign => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replaceAll('　', ' ')
    .replaceAll('。', '.')
