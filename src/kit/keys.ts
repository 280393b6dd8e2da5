/** What says that it can be pressed, without being a button that the browser presses by itself. */
const PRESSED = ['button', 'checkbox', 'radio', 'switch'].map(role => `[role="${role}"][tabindex]`).join()
const NATIVE = 'button, a, input, select, textarea'

/** Keys press whatever is tapped as a whole, such as rows and Vant's switches. What is inside it has keys of its own. */
export function pressByKeys() {
  addEventListener('keydown', (event: KeyboardEvent) => {
    const { key, target, repeat, defaultPrevented } = event
    if (defaultPrevented || (key !== 'Enter' && key !== ' ')) return
    if (!(target instanceof HTMLElement) || !target.matches(PRESSED) || target.matches(NATIVE)) return
    event.preventDefault()
    if (!repeat) target.click()
  })
}
