import type { DialogConfigure } from '@/services/pageInfo'

export interface FrameSize {
  width: number
  height: number
}

const named = {
  small: { width: 400, height: 200 },
  middle: { width: 800, height: 500 },
  large: { width: 1100, height: 600 },
}

export const frameSize = ({ size, width = 800, height = 500 }: DialogConfigure): FrameSize =>
  (size && named[size]) || { width, height }
