import DOMPurify from 'dompurify'
import { needed } from '@/kit/late'
import { $utils } from '@/services'
import { openSlides } from './slides'

/** Addresses in styles that aren't of the document itself. */
const FOREIGN = /url\(\s*["']?(?!["']?(data|blob):)[^)]*\)|@import[^;]*/gi

/** Nothing in a document leads anywhere or loads anything. */
function quieten(root: ParentNode) {
  for (const link of root.querySelectorAll('a')) link.removeAttribute('href')
  for (const active of root.querySelectorAll('iframe, object, embed, form, script, link')) active.remove()
  for (const image of root.querySelectorAll('img')) if (!/^(blob|data):/.test(image.src)) image.remove()
}

/**
 * Far pages are laid out only when they come near, and so each counts for itself: its lists go on where those of the page
 * before ended.
 */
export function countOn(pages: Iterable<HTMLElement>, styles: string) {
  const starts = new Map([...styles.matchAll(/(docx-num-\d+-\d+) (-?\d+)/g)].map(one => [one[1]!, Number(one[2])]))
  const counts = new Map(starts)
  for (const page of pages) {
    const reached = [...counts].flat().join(' ')
    for (const part of page.children) (part as HTMLElement).style.counterReset = reached
    for (const { className } of page.querySelectorAll('p[class*="docx-num-"]')) {
      const [name = '', list, level] = /docx-num-(\d+)-(\d+)/.exec(className) ?? []
      const below = `docx-num-${list}-${Number(level) + 1}`
      if (counts.has(name)) counts.set(name, counts.get(name)! + 1)
      if (starts.has(below)) counts.set(below, starts.get(below)!)
    }
  }
}

async function drawWord(bytes: ArrayBuffer, place: HTMLElement) {
  const { renderAsync } = await needed(() => import('docx-preview'))
  // what is drawn outside the page loads nothing yet
  const draft = document.implementation.createHTMLDocument().body
  await renderAsync(bytes, draft, undefined, {
    inWrapper: false,
    renderAltChunks: false,
    useBase64URL: true,
    ignoreLastRenderedPageBreak: false,
  })
  quieten(draft)
  const styles = [...draft.querySelectorAll('style')]
  // the tree of its own has no root element
  for (const style of styles) style.textContent = style.textContent.replace(FOREIGN, '').replaceAll(':root', ':host')
  countOn(draft.querySelectorAll('section'), styles.map(({ textContent }) => textContent).join())
  place.append(...draft.childNodes)
}

async function drawSlides(bytes: ArrayBuffer, place: HTMLElement) {
  const { pptxToHtml } = await needed(() => import('@jvmr/pptx-to-html'))
  const { width, height, paths, partWith } = openSlides(bytes)
  const draw = async (part: HTMLElement) => {
    const [slide = ''] = await pptxToHtml(partWith(part.dataset.path!))
    part.innerHTML = DOMPurify.sanitize(slide.replace(FOREIGN, ''))
    quieten(part)
  }
  const observer = new IntersectionObserver(
    entries => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue
        observer.unobserve(target)
        draw(target as HTMLElement).catch(error => $utils.qnLogs.log('文档加载出错', error))
      }
    },
    { rootMargin: '800px' },
  )
  for (const path of paths) {
    const part = document.createElement('section')
    part.dataset.path = path
    Object.assign(part.style, { width: `${width}px`, height: `${height}px` })
    place.append(part)
    observer.observe(part)
  }
}

/** Draws a document's pages one below the other. */
export const drawMarkup = (kind: 'word' | 'slides', bytes: ArrayBuffer, place: HTMLElement) =>
  (kind === 'word' ? drawWord : drawSlides)(bytes, place)
