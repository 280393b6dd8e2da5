import type { Drawn, Side } from './drawings/drawn'

/** From an edge of the place that a drawing is measured from, and how far it is moved back by its own size. */
function within(side: Side): [string, string] {
  if (/^(center|middle)$/.test(side.align ?? '')) return ['50%', '-50%']
  if (/^(right|bottom|outside)$/.test(side.align ?? '')) return ['100%', '-100%']
  return [`${side.align ? 0 : side.offset}px`, '0']
}

/** Which part of a page a drawing is measured from, by its edges. */
function area(from: string, [before, after]: [string, string]): [string, string] {
  if (/^page/i.test(from)) return ['0px', '0px']
  if (/^(left|top|inside)-?margin/i.test(from)) return ['0px', `calc(100% - ${before})`]
  if (/^(right|bottom|outside)-?margin/i.test(from)) return [`calc(100% - ${after})`, '0px']
  return [before, after]
}

/** Without known pages, what belongs to the top of one would lie on the first words. */
function isFar(paragraph: Element): boolean {
  let before = 0
  for (let one: Element | null = paragraph; one && before < 30; one = one.previousElementSibling) before++
  return before >= 30
}

/** Lays a drawing over or under the words of its page. */
function layOver(
  drawing: HTMLElement,
  { place: { x, y, isBehind } }: Drawn,
  paragraph: HTMLElement,
  page: HTMLElement,
  isKnown: boolean,
) {
  const { paddingLeft, paddingRight, paddingTop, paddingBottom } = page.style
  const isOfPage = /page|margin/i.test(y.from)
  const [left, right] = area(x.from, [paddingLeft || '0px', paddingRight || '0px'])
  const [top, bottom] = area(y.from, [paddingTop || '0px', paddingBottom || '0px'])
  const holder = document.createElement('div')
  // what heads and feet draw lies under the page's own words
  const isUnder = isBehind || !!paragraph.closest('header, footer')
  const [toLeft, backX] = within(x)
  const [toTop, backY] = isOfPage && !isKnown ? ['0px', '0'] : within(y)
  Object.assign(drawing.style, {
    position: 'absolute',
    left: toLeft,
    top: toTop,
    transform: `translate(${backX}, ${backY})`,
  })
  holder.append(drawing)
  if (isOfPage && isKnown) {
    Object.assign(holder.style, { position: 'absolute', left, right, top, bottom, zIndex: isUnder ? '0' : '2' })
    return page.append(holder)
  }
  const isOfText = !/page|margin/i.test(x.from) || x.from === 'margin'
  Object.assign(holder.style, {
    position: 'relative',
    height: '0',
    marginLeft: isOfText ? '' : `calc(${left} - ${paddingLeft || '0px'})`,
    marginRight: isOfText ? '' : `calc(${right} - ${paddingRight || '0px'})`,
    zIndex: isBehind ? '-1' : isUnder ? '0' : '2',
  })
  paragraph.before(holder)
}

/** Lays a drawing where its paper says. `mark` stands where it was named. */
export function lay(drawing: HTMLElement, drawn: Drawn, mark: Text, hasPages: boolean): void {
  const { place, width, isRule } = drawn
  const { x, flow } = place
  const paragraph = mark.parentElement!.closest('p')
  const page = mark.parentElement!.closest<HTMLElement>('section')
  if (flow === 'line' || !paragraph || !page) {
    Object.assign(drawing.style, { display: 'inline-block', verticalAlign: 'bottom', maxWidth: '100%' })
    return mark.replaceWith(drawing)
  }
  if (flow === 'over') {
    const isKnown = hasPages || !isFar(paragraph) || !!paragraph.closest('header, footer')
    layOver(drawing, drawn, paragraph, page, isKnown)
    return mark.remove()
  }
  const { width: wide, paddingLeft, paddingRight } = page.style
  const room = ((parseFloat(wide) - parseFloat(paddingLeft) - parseFloat(paddingRight)) * 4) / 3
  const isRight = x.align === 'right' || (!x.align && x.offset > (room - width) / 2)
  if (flow === 'beside' && width < room * 0.7)
    Object.assign(drawing.style, {
      float: isRight ? 'right' : 'left',
      margin: isRight ? '0 0 4px 12px' : '0 12px 4px 0',
    })
  else {
    const left = x.align === 'center' || x.align === 'right' ? 'auto' : `${isRule ? 0 : Math.max(0, x.offset)}px`
    drawing.style.margin = `0 ${x.align === 'right' ? '0' : 'auto'} 0 ${left}`
  }
  paragraph.before(drawing)
  mark.remove()
}
