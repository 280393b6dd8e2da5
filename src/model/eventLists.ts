import { bff } from './codes'
import type { DEvent } from './events'

/** The events in a project, on all its levels. */
export const getProjectEvents = bff<
  {
    object: { idCode: string }
    from: number
    size: number
    /** one of them is enough; none asks for all */
    tags: string[]
    /** -1 newest first, 1 oldest first */
    createOrder: number
    /** 0 open, 1 finished */
    states: number[]
  },
  DEvent[]
>('kelbo.base.settings.bff.event.getProjectEvents')
