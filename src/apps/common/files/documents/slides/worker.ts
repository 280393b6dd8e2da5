import { readPptx, type PptxSourceModel } from '@pptx-glimpse/document'
import { renderPptxSourceModelToSvg as render, type OpentypeSetup, type SvgConversionReport } from 'pptx-glimpse'
import { serve } from '@/kit/worker'
import { chartDeck, type Chart } from './chartDeck'
import { finishCharts } from './finishCharts'
import { completeSlide, enlargeCharts, groundOf } from './complete'
import { deviceFonts } from './measure'
import { tidyDeck } from './tidyDeck'

type Options = Parameters<typeof render>[1]
/** In browsers it takes somebody who measures words. */
const toSvg = render as (
  deck: PptxSourceModel,
  options: Options,
  fonts: () => Promise<OpentypeSetup | null>,
) => Promise<SvgConversionReport>

// it is missing where the app came over plain http
let count = 0
crypto.randomUUID ??= () => `0-0-0-0-${++count}`

let deck: PptxSourceModel
const fonts = deviceFonts()
const EMU = 9525

async function drawSlide(from: PptxSourceModel, number: number) {
  const { unseen, mixed } = completeSlide(from, number, fonts?.measurer)
  const { slides, diagnostics } = await toSvg(from, { slides: [number], textOutput: 'text' }, async () => fonts)
  // of charts with bars and lines it knows some kinds
  if (diagnostics.some(({ code }) => code.includes('combo'))) unseen.push(...mixed)
  return { svg: enlargeCharts(finishCharts(slides[0]?.svg ?? '')), unseen }
}

const work = {
  open(bytes: ArrayBuffer) {
    deck = readPptx(tidyDeck(bytes))
    const { slideSize, slidePartPaths } = deck.presentation
    return {
      width: Number(slideSize?.width ?? 0) / EMU,
      height: Number(slideSize?.height ?? 0) / EMU,
      count: slidePartPaths.length,
    }
  },
  /** One slide, from 1. */
  draw: (number: number) => drawSlide(groundOf(deck, number), number),
  /** Nothing when it is one that can't be drawn. */
  async drawChart(chart: Chart) {
    const { svg, unseen } = await drawSlide(readPptx(tidyDeck(chartDeck(chart))), 1)
    return unseen.length ? '' : svg
  },
}
serve(work)
export type SlidesWork = typeof work
