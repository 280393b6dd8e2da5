import { cover } from '@/kit/covers'
import type { PageEntry } from '@/kit/pages'

const LOWEST = 1000
const open: { page: PageEntry; layer: number }[] = []

/** A layer over every popup that is open already. `leave` gives it back. */
export function enterLayer(page: PageEntry) {
  const mine = { page, layer: (open.at(-1)?.layer ?? LOWEST - 1) + 1 }
  open.push(mine)
  const uncover = cover()
  return {
    layer: mine.layer,
    /** no other popup of the page lies over it */
    isTop: () => open.filter(each => each.page === page).at(-1) === mine,
    leave() {
      if (open.includes(mine)) open.splice(open.indexOf(mine), 1)
      uncover()
    },
  }
}
