import { $securityUtils } from '@/services/security'

const INDENT_EM = 3

/**
 * What the editor gives, as it looks the same wherever the text is drawn: blank lines need something in them to have a
 * height, spaces have to break lines, and the editor's own style sheet indents lines nowhere else.
 */
export function drawnHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replaceAll('&nbsp;', ' '), 'text/html')
  for (const line of body.querySelectorAll<HTMLElement>('p, h1, h2, h3, h4, h5, h6, li')) {
    if (!line.hasChildNodes()) line.append(document.createElement('br'))
    // a list that begins further in has steps without words, which would get marks of their own
    if (/^[OU]L$/.test(line.firstChild!.nodeName)) line.style.listStyle = 'none'
    const [, steps] = /ql-indent-(\d)/.exec(line.className) ?? []
    if (steps) line.style.paddingLeft = `${Number(steps) * INDENT_EM}em`
  }
  return $securityUtils.sanitize(body.innerHTML)
}
