/** For a row or card that is tapped as a whole: keys reach and press it as they do a button. */
export const asButton = {
  role: 'button',
  tabindex: 0,
  onKeydown(event: KeyboardEvent) {
    const { key, target, currentTarget } = event
    // a button or field inside has keys of its own
    if (target !== currentTarget || (key !== 'Enter' && key !== ' ')) return
    event.preventDefault()
    if (!event.repeat) (currentTarget as HTMLElement).click()
  },
}
