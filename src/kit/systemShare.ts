import { onPhone } from './phone'

interface Shared {
  title: string
  text: string
  url: string
}

/** The system's own sheet, which hands a link to another app. */
export const systemShare = {
  isThere: () => onPhone || 'share' in navigator,
  async open(shared: Shared): Promise<void> {
    if (onPhone) await (await import('@capacitor/share')).Share.share(shared)
    else await navigator.share(shared)
  },
}
