import { DEFAULT_FONT_MAPPING, getMappedFont, type OpentypeSetup } from 'pptx-glimpse'

const SERIF = /mincho|明朝|宋|song|serif(?!.*sans)|times new roman|georgia|cambria/i

export interface TextMeasurer {
  measureTextWidth(text: string, points: number, bold: boolean, latin?: string | null, asian?: string | null): number
}

/** Words are as wide as this device draws them; it rarely has the fonts that a deck was written with. */
export function deviceFonts(): OpentypeSetup | null {
  const context = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1).getContext('2d')
  if (!context) return null
  const fonts = new Map<string, string>()
  const familyOf = (names: (string | null | undefined)[]) => {
    const key = names.join()
    if (!fonts.has(key)) {
      const all = names.flatMap(name => [name, getMappedFont(name, DEFAULT_FONT_MAPPING)]).filter(name => name)
      const quoted = all.map(name => `"${name!.replace(/["\\]/g, '')}"`)
      fonts.set(key, [...quoted, SERIF.test(all[0] ?? '') ? 'serif' : 'sans-serif'].join())
    }
    return fonts.get(key)!
  }
  const measurer = {
    measureTextWidth(text: string, points: number, bold: boolean, latin?: string | null, asian?: string | null) {
      context.font = `${bold ? 'bold ' : ''}${(points * 4) / 3}px ${familyOf([latin, asian])}`
      return context.measureText(text).width
    },
    getLineHeightRatio: () => 1.2,
    getAscenderRatio: () => 1,
  }
  return { measurer: measurer as never, fontResolver: { resolveFont: () => null } }
}
