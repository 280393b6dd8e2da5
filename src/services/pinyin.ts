import { late } from '@/kit/late'

type Convert = (text: string) => string

let readText: Convert | undefined
let readName: Convert | undefined

/**
 * Chinese to pinyin, for the index letters of names. Its dictionary is large, so whoever needs it awaits `load` first;
 * until then texts come back as they are.
 */
export const pinyin = {
  load: late(async () => {
    const { pinyin: read } = await import('pinyin-pro')
    const options = { toneType: 'none', type: 'array', nonZh: 'consecutive' } as const
    readText = text => read(text, options).join('')
    readName = text => read(text, { ...options, surname: 'head' }).join('')
  }),
  getFullChars: (text: string) => (text && readText ? readText(text) : text),
  /** A surname is often read in a way of its own: 曾 as zeng, 单 as shan. */
  getNameChars: (name: string) => (name && readName ? readName(name) : name),
}
