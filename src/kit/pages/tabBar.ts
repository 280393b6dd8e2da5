import { reactive } from 'vue'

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
