import { onPhone } from './phone'

/** The system's own browser. */
export const browser = {
  /** False when the web browser lets no new window open, since the user's last tap is too long ago. */
  open(address: string): boolean {
    const opened = window.open(address, '_blank')
    // a foreign page mustn't steer this one
    if (opened) opened.opener = null
    return !!opened || onPhone
  },
  /** Has the phone dial a number. */
  call: (number: string) => void (window.location.href = `tel:${number}`),
}
