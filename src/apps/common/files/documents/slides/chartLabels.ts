/** Stands between a name and what the labels of its values say, until the chart is drawn. */
const SAID = '\ufdd0'
export const nameWith = (name: string, labels: string[]) => `${name}${SAID}${labels.join('|')}`

const numberIn = (tag: string, name: string) => Number(new RegExp(`\\b${name}="([^"]*)"`).exec(tag)?.[1] ?? 0)
const label = (x: number, y: number, anchor: string, text: string) =>
  `<text x="${x}" y="${y}" text-anchor="${anchor}" font-size="9" fill="#404040">${text}</text>`

/** Writes values beside the bars and points that have the colour of a name, since their drawer draws no labels. */
function labelChart(chart: string): string {
  const written: string[] = []
  const plain = chart.replace(
    new RegExp(`(fill="[^"]*")/>(<text [^>]*>[^<${SAID}]*)${SAID}([^<]*)`, 'g'),
    (_, fill: string, name: string, labels: string) => {
      const drawn = (chart.match(/<(rect|circle) [^>]*\/>/g) ?? []).filter(
        tag => tag.includes(fill) && !tag.includes('width="12" height="12"'),
      )
      const isLying = drawn.length > 1 && drawn.every(tag => numberIn(tag, 'x') === numberIn(drawn[0]!, 'x'))
      for (const [at, text] of labels.split('|').entries()) {
        const tag = drawn[at]
        if (!tag || !text) continue
        const [x, y, width, height] = ['x', 'y', 'width', 'height'].map(one => numberIn(tag, one))
        if (tag.startsWith('<circle')) written.push(label(numberIn(tag, 'cx'), numberIn(tag, 'cy') - 6, 'middle', text))
        else if (isLying) written.push(label(x! + width! + 3, y! + height! / 2 + 3, 'start', text))
        else written.push(label(x! + width! / 2, y! - 3, 'middle', text))
      }
      return `${fill}/>${name}`
    },
  )
  return plain.replace(/<\/g>$/, `${written.join('')}</g>`)
}

export const labelCharts = (svg: string) =>
  svg.includes(SAID) ? svg.replace(/<g\b[^>]*><rect [^>]*stroke-width="0.5"\/>.*?<\/g>/gs, labelChart) : svg
