/** The browser would open a dropped file in place of the app. */
function keepApp(event: DragEvent) {
  if (event.dataTransfer?.types.includes('Files')) event.preventDefault()
}

/** An icon says what it does. */
function nameIcon({ target }: MouseEvent) {
  const button = (target as Element).closest?.<HTMLElement>('button[aria-label], a[aria-label]')
  if (button && !button.title && !button.innerText.trim()) button.title = button.getAttribute('aria-label') ?? ''
}

/** What people at a desk expect of every page. */
export function followMouse() {
  addEventListener('mouseover', nameIcon)
  addEventListener('dragover', keepApp)
  addEventListener('drop', keepApp)
}
