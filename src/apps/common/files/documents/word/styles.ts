import { all, attribute, own } from '../office'

export interface Styles {
  byId: Map<string, Element>
  /** the styles that a paragraph follows, the nearest one first */
  of(paragraph: Element): Element[]
  /** what a paragraph says by itself or by one of its styles */
  settingOf(paragraph: Element, name: string): Element | undefined
}

export function readStyles(tree?: Document): Styles {
  const byId = new Map(tree ? all(tree, 'style').map(one => [attribute(one, 'styleId') ?? '', one]) : [])
  const usual = [...byId.values()].find(
    one => attribute(one, 'type') === 'paragraph' && /^(1|true|on)$/.test(attribute(one, 'default') ?? ''),
  )
  const styles: Styles = {
    byId,
    of(paragraph) {
      const chain: Element[] = []
      let style = byId.get(attribute(own(paragraph, 'pPr', 'pStyle')) ?? '') ?? usual
      for (; style && !chain.includes(style); style = byId.get(attribute(own(style, 'basedOn')) ?? ''))
        chain.push(style)
      return chain
    },
    settingOf: (paragraph, name) =>
      [paragraph, ...styles.of(paragraph)].map(one => own(one, 'pPr', name)).find(found => found),
  }
  return styles
}
