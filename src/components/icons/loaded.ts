import { shallowRef } from 'vue'
import { once } from '@/kit/late'
import type { IconCode, icons } from './table'

/** The table is fetched when the first icon is drawn: a page that names no icon by its code doesn't pay for it. */
export const loaded = shallowRef<Partial<Record<string, (typeof icons)[IconCode]>>>({})
const load = once(async () => void (loaded.value = (await import('./table')).icons))
/** Without a network at that moment the next icon tries again. */
export const loadIcons = () => load().catch(() => undefined)

/** An icon arrives as a character of the icon font, or as that character's number in hex. */
export const codeOf = (icon: string) =>
  [...icon].length === 1 ? icon.codePointAt(0)!.toString(16) : icon.toLowerCase()
