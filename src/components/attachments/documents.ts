import { device } from '@/kit/device'

export const extensionOf = (name = '') =>
  name.includes('.') ? name.slice(name.lastIndexOf('.') + 1).toLowerCase() : ''

const TEXTS = ['txt', 'csv', 'xml', 'html', 'htm']

/** How a document is shown here, without another app. Undefined when it can't be. */
export function documentKind(filename?: string): 'text' | 'pdf' | undefined {
  const extension = extensionOf(filename)
  if (TEXTS.includes(extension)) return 'text'
  return extension === 'pdf' && device.showsPdf() ? 'pdf' : undefined
}

/** Texts that older office programs wrote bear no sign of it, but aren't valid as anything newer. */
export function textOf(bytes: ArrayBuffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    const mark = new Uint8Array(bytes, 0, Math.min(2, bytes.byteLength)).join()
    const wide: Record<string, string> = { '255,254': 'utf-16le', '254,255': 'utf-16be' }
    return new TextDecoder(wide[mark] ?? 'gb18030').decode(bytes)
  }
}
