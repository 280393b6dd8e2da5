import type { Declaration, Plugin } from 'postcss'

/** In the order in which browsers apply them. */
const moves = ['translate', 'rotate', 'scale']
/** There is no place for a second rule in these. */
const closed = /keyframes|starting-style/

/**
 * Lets styles be written as today's browsers read them. Chromium 104 brought `translate`, `rotate` and `scale`, so older
 * ones get a `transform` that says the same, and `dvh` has a `vh` before it, since 108 brought that. Chromium 92 knows
 * `start` and `end` in grids alone, and the longer names everywhere.
 */
export const olderStyles: Plugin = {
  postcssPlugin: 'older-styles',
  OnceExit(root, { AtRule }) {
    root.walkDecls(/^(align-(items|self|content)|justify-content)$/, decl => {
      decl.value = decl.value.replace(/^(start|end)$/, 'flex-$1')
    })
    root.walkDecls(/./, decl => {
      if (decl.value.includes('dvh')) decl.cloneBefore({ value: decl.value.replace(/dvh/g, 'vh') })
    })
    root.walkRules(rule => {
      if (rule.parent?.type === 'atrule' && closed.test((rule.parent as { name: string }).name)) return
      const [first, ...more] = rule.nodes
        .filter((node): node is Declaration => node.type === 'decl' && moves.includes(node.prop))
        .sort((a, b) => moves.indexOf(a.prop) - moves.indexOf(b.prop))
      if (!first) return
      const value = [first, ...more]
        .map(({ prop, value }) => `${prop}(${value.trim().split(/\s+/).join(', ')})`)
        .join(' ')
      const older = new AtRule({ name: 'supports', params: 'not (translate: 0)' })
      older.append(rule.clone({ nodes: [] }).append(first.clone({ prop: 'transform', value })))
      rule.after(older)
    })
  },
}
