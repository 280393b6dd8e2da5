import type { Declaration, Plugin, Rule } from 'postcss'

/** In the order in which browsers apply them. */
const moves = ['translate', 'rotate', 'scale']
/** There is no place for a second rule in these. */
const closed = /keyframes|starting-style/

/**
 * Lets styles be written as today's browsers read them. Chromium 104 brought `translate`, `rotate` and `scale`, so older
 * ones get a `transform` that says the same, and `vh` for `dvh`, which 108 brought. Chromium 92 knows `start` and `end` in
 * grids alone, and the longer names everywhere.
 *
 * What is older stands in a rule of its own: of two lines in one rule a browser takes the last with a variable, known or not.
 */
export const olderStyles: Plugin = {
  postcssPlugin: 'older-styles',
  OnceExit(root, { AtRule }) {
    function forOlder(rule: Rule, unknown: string, declarations: Declaration[]) {
      const older = new AtRule({ name: 'supports', params: `not (${unknown})` })
      older.append(rule.clone({ nodes: [] }).append(declarations))
      rule.after(older)
    }
    root.walkDecls(/^(align-(items|self|content)|justify-content)$/, decl => {
      decl.value = decl.value.replace(/^(start|end)$/, 'flex-$1')
    })
    root.walkRules(rule => {
      if (rule.parent?.type === 'atrule' && closed.test((rule.parent as { name: string }).name)) return
      const declarations = rule.nodes.filter((node): node is Declaration => node.type === 'decl')
      const high = declarations.filter(({ value }) => value.includes('dvh'))
      if (high.length)
        forOlder(
          rule,
          'height: 1dvh',
          high.map(decl => decl.clone({ value: decl.value.replace(/dvh/g, 'vh') })),
        )
      const [first, ...more] = declarations
        .filter(({ prop }) => moves.includes(prop))
        .sort((a, b) => moves.indexOf(a.prop) - moves.indexOf(b.prop))
      if (!first) return
      const value = [first, ...more]
        .map(({ prop, value }) => `${prop}(${value.trim().split(/\s+/).join(', ')})`)
        .join(' ')
      forOlder(rule, 'translate: 0', [first.clone({ prop: 'transform', value })])
    })
  },
}
