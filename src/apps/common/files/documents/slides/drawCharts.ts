import { startWorker } from '@/kit/worker'
import type { Chart } from './chartDeck'
import SlidesWorker from './worker?worker'
import type { SlidesWork } from './worker'

/** Draws the charts of a text or a sheet, one after the other. What becomes a picture can't load anything. */
export async function drawCharts<Owner>(charts: [Owner, Chart][], show: (owner: Owner, picture: Blob) => void) {
  if (!charts.length) return
  const { ask, end } = await startWorker<SlidesWork>(() => new SlidesWorker())
  try {
    for (const [owner, chart] of charts) {
      const svg = await ask('drawChart', chart).catch(() => '')
      if (svg) show(owner, new Blob([svg], { type: 'image/svg+xml' }))
    }
  } finally {
    end()
  }
}
