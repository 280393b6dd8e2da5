import { lowerChart } from './belowZero'
import { attributeOf, isName } from './chartParts'
import { stackBars } from './stacking'

/** Stands between a name and what the labels of its values say, until the chart is drawn. */
const SAID = '\ufdd0'
export const nameWith = (name: string, labels: string[]) => `${name}${SAID}${labels.join('|')}`

const label = (x: number, y: number, anchor: string, text: string) =>
  `<text x="${x}" y="${y}" text-anchor="${anchor}" font-size="9" fill="#404040">${text}</text>`

/** Writes values beside the bars and points that have the colour of a name, since their drawer draws no labels. */
function labelChart(given: string): string {
  const stacked = stackBars(given)
  const isStacked = stacked !== given
  const chart = lowerChart(stacked)
  const written: string[] = []
  const plain = chart.replace(
    new RegExp(`(fill="[^"]*")/>(<text [^>]*>[^<${SAID}]*)${SAID}([^<]*)`, 'g'),
    (_, fill: string, name: string, labels: string) => {
      const drawn = (chart.match(/<(rect|circle) [^>]*\/>/g) ?? []).filter(tag => tag.includes(fill) && !isName(tag))
      const isLying = drawn.length > 1 && drawn.every(tag => attributeOf(tag, 'x') === attributeOf(drawn[0]!, 'x'))
      for (const [at, text] of labels.split('|').entries()) {
        const tag = drawn[at]
        if (!tag || !text) continue
        const [x, y, width, height] = ['x', 'y', 'width', 'height'].map(one => attributeOf(tag, one))
        if (tag.startsWith('<circle'))
          written.push(label(attributeOf(tag, 'cx'), attributeOf(tag, 'cy') - 6, 'middle', text))
        else if (isStacked) written.push(label(x! + width! / 2, y! + height! / 2 + 3, 'middle', text))
        else if (isLying) written.push(label(x! + width! + 3, y! + height! / 2 + 3, 'start', text))
        else written.push(label(x! + width! / 2, text.startsWith('-') ? y! + height! + 9 : y! - 3, 'middle', text))
      }
      return `${fill}/>${name}`
    },
  )
  return plain.replace(/<\/g>$/, `${written.join('')}</g>`)
}

/** Gives drawn charts what their drawer doesn't know, by the marks that were written into their names. */
export const finishCharts = (svg: string) =>
  svg
    .replace(/<g\b[^>]*><rect [^>]*stroke-width="0.5"\/>.*?<\/g>/gs, chart =>
      /[\ufdd0-\ufdd2]/.test(chart) ? labelChart(chart) : chart,
    )
    .replace(/[\ufdd0-\ufdd2][^<]*/g, '')
