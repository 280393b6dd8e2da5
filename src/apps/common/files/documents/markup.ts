import { needed } from '@/kit/late'

/** Draws a paper's pages one below the other, and answers how to forget them. It tells when it can't draw a part. */
export type DrawMarkup = (bytes: ArrayBuffer, place: HTMLElement, onUnseen: () => void) => Promise<() => void>

export const drawMarkup = async (kind: 'word' | 'slides', ...given: Parameters<DrawMarkup>) =>
  kind === 'word'
    ? (await needed(() => import('./word/drawWord'))).drawWord(...given)
    : (await needed(() => import('./slides/drawSlides'))).drawSlides(...given)
