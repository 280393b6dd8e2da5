const CELL_EDGE = ' | '

const wordsOf = (element: Element) => (element.textContent ?? '').replace(/\s+/g, ' ').trim()

/** A text has no tables. Each row stays a line, with its cells side by side. */
function flattenTables(page: Document) {
  // those inside others first
  for (const table of [...page.querySelectorAll('table')].reverse()) {
    const lines = [...table.rows].map(row => {
      const line = page.createElement('p')
      line.textContent = [...row.cells].map(wordsOf).join(CELL_EDGE)
      return line
    })
    table.replaceWith(...lines)
  }
}

/** What was copied elsewhere, as a text can hold it, and the pictures that it brought along inside itself. */
export function readPasted(html: string) {
  const page = new DOMParser().parseFromString(html, 'text/html')
  const inner = [...page.querySelectorAll<HTMLImageElement>('img[src^="data:" i]')]
  const pictures = inner.map(({ src }) => src)
  inner.forEach(picture => picture.remove())
  flattenTables(page)
  const isEmpty = !wordsOf(page.body)
  return { html: page.body.innerHTML, pictures, isEmpty }
}
