import { onErrorCaptured } from 'vue'

/** Errors that leave a hole on the screen, in Vue's words and as the built app shortens them: setup, render, update. */
const HOLE = /^(setup function|render function|component update)$|#runtime-(0|1|15)$/

export const BROKEN = '内容出错了'

/** Tells a part that something in it can't be drawn. What stands around the part hears of it only when it `passes`. */
export function onHole(tell: () => void, passes = false) {
  onErrorCaptured((error, _component, where) => {
    if (!HOLE.test(where)) return
    if (!passes) console.error(error)
    // after Vue has ended this round of drawing, which may be given up because of the error
    queueMicrotask(tell)
    return passes
  })
}
