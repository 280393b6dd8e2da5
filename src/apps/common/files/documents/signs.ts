// Office programs write bullets, boxes and arrows as letters of fonts that no phone has.

const from = (first: number, signs: string) => Object.fromEntries([...signs].map((sign, at) => [first + at, sign]))

const SYMBOL: Record<number, string> = {
  ...from(0x22, '∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼'),
  ...from(0xa0, '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…|—↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑'),
  ...{ 0xf1: '〉', 0xf2: '∫' },
}
const WINGDINGS: Record<number, string> = {
  ...{ 0x21: '✏', 0x22: '✂', 0x28: '☎', 0x2a: '✉', 0x3f: '✍', 0x46: '☞', 0x4a: '☺', 0x4c: '☹' },
  ...from(0x6c, '●❍■□□❑❒◆◆◆❖◆☒'),
  ...from(0x80, '⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿'),
  ...{ 0x9e: '·', 0x9f: '•', 0xa1: '○', 0xa4: '◉', 0xa7: '▪', 0xa8: '☐', 0xab: '★' },
  ...{ 0xd8: '➢', 0xdc: '➲', 0xe8: '➔', 0xfb: '✗', 0xfc: '✓', 0xfd: '☒', 0xfe: '☑' },
  ...from(0xdf, '←→↑↓↖↗↙↘'),
  ...from(0xef, '⇦⇨⇧⇩'),
}
const WINGDINGS_2: Record<number, string> = {
  ...{ 0x4f: '✗', 0x50: '✓', 0x51: '☒', 0x52: '☑', 0x53: '☒', 0x54: '☒', 0x97: '•', 0x98: '●', 0xa2: '■', 0xa3: '☐' },
}
const WINGDINGS_3: Record<number, string> = { 0x7d: '▶', 0x7c: '◀', 0x70: '▲', 0x71: '▼', 0x84: '◀', 0x75: '▶' }
const WEBDINGS: Record<number, string> = { 0x61: '✓', 0x63: '☐', 0x67: '■', 0x6e: '●', 0x72: '✗', 0x34: '▶', 0x33: '◀' }

function signsOf(font: string) {
  if (/^symbol/i.test(font)) return SYMBOL
  if (/wingdings ?2/i.test(font)) return WINGDINGS_2
  if (/wingdings ?3/i.test(font)) return WINGDINGS_3
  if (/wingdings/i.test(font)) return WINGDINGS
  return /webdings/i.test(font) ? WEBDINGS : undefined
}

/** A text as every device can show it. */
export function readable(text: string, font = ''): string {
  const signs = signsOf(font)
  if (!signs && !/[\uf000-\uf0ff]/.test(text)) return text
  return [...text]
    .map(letter => {
      const code = letter.charCodeAt(0)
      const isPrivate = code >= 0xf000 && code <= 0xf0ff
      if (!isPrivate && (!signs || code > 0xff)) return letter
      const place = code & 0xff
      const known = signs ? signs[place] : place === 0xb7 ? '•' : WINGDINGS[place]
      return known ?? (isPrivate ? '•' : letter)
    })
    .join('')
}
