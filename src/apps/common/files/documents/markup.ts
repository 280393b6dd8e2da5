import DOMPurify from 'dompurify'

/** Nothing in a document leads anywhere or loads anything. */
function quieten(root: ParentNode) {
  for (const link of root.querySelectorAll('a')) link.removeAttribute('href')
  for (const active of root.querySelectorAll('iframe, object, embed, form, script, link')) active.remove()
  for (const image of root.querySelectorAll('img')) if (!/^(blob|data):/.test(image.src)) image.remove()
}

async function drawWord(bytes: ArrayBuffer, place: HTMLElement) {
  const { renderAsync } = await import('docx-preview')
  await renderAsync(bytes, place, undefined, {
    inWrapper: false,
    renderAltChunks: false,
    useBase64URL: true,
    ignoreLastRenderedPageBreak: false,
  })
}

async function drawSlides(bytes: ArrayBuffer, place: HTMLElement) {
  const { pptxToHtml } = await import('@jvmr/pptx-to-html')
  for (const slide of await pptxToHtml(bytes)) {
    const part = document.createElement('section')
    part.innerHTML = DOMPurify.sanitize(slide)
    place.append(part)
  }
}

/** Draws a document's pages one below the other. */
export async function drawMarkup(kind: 'word' | 'slides', bytes: ArrayBuffer, place: HTMLElement) {
  await (kind === 'word' ? drawWord : drawSlides)(bytes, place)
  quieten(place)
}
