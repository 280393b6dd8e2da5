import { onBeforeUnmount, reactive } from 'vue'

interface TabMark {
  badge?: string | null
  dot?: boolean
}

/** What the tab bar shows at the icons, by index. */
export const tabMarks = reactive<Record<number, TabMark>>({})

const mark = (index: number, change: TabMark) => void (tabMarks[index] = { ...tabMarks[index], ...change })

/** null takes the badge away. */
export const setTabBadge = (index: number, text: string | null) => mark(index, { badge: text })
export const setTabDot = (index: number, on: boolean) => mark(index, { dot: on })

const taps = new Map<number, Set<() => unknown>>()
/** A tap on a tab, also on the one that is shown already. */
export const tapTab = (index: number) => taps.get(index)?.forEach(hear => hear())
export function onTabTap(index: number, hear: () => unknown) {
  const heard = taps.get(index) ?? new Set()
  taps.set(index, heard.add(hear))
  onBeforeUnmount(() => heard.delete(hear))
}
