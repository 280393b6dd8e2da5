type Convert = (text: string) => string

let convert: Convert | undefined

/**
 * Chinese to pinyin, for the index letters of names. Its dictionary is large, so whoever needs it awaits `load` first;
 * until then texts come back as they are.
 */
export const pinyin = {
  async load() {
    if (convert) return
    const { pinyin: read } = await import('pinyin-pro')
    convert = text => read(text, { toneType: 'none', type: 'array', nonZh: 'consecutive' }).join('')
  },
  getFullChars: (text: string) => (text && convert ? convert(text) : text),
}
