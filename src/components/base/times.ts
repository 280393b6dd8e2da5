import type { StateInline } from 'markdown-it'

export type IsTimes = (before: string | undefined, after: string | undefined, stars: number) => boolean

export const isDigit = (sign = '') => /\d/.test(sign)

/** "3*4*5" multiplies, whoever writes it: a program repeats people's titles. The stars stay as they were written. */
export const times =
  (isTimes: IsTimes = (before, after) => isDigit(before) && isDigit(after)) =>
  (state: StateInline, silent: boolean) => {
    const { src, pos } = state
    if (silent || src[pos] !== '*') return false
    let end = pos
    while (src[end] === '*') end++
    if (!isTimes(src[pos - 1], src[end], end - pos)) return false
    state.pending += src.slice(pos, end)
    state.pos = end
    return true
  }
