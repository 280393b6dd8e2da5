import { networkInterfaces } from 'node:os'
import { toBuffer } from 'qrcode'
import { globalSettings } from './settings'

export const APP = '/kelbo/h5/'

const inNetwork = () =>
  Object.values(networkInterfaces())
    .flat()
    .find(address => address?.family === 'IPv4' && !address.internal)?.address

const LOOPBACK = /^(localhost|127\..*|\[::1\])$/

/**
 * Where others find the app: as its owner has set it, else where this call has found it. "localhost" would be their own
 * phone, so this computer's address stands for it.
 */
export function appAddress(asked: string) {
  if (globalSettings.downloadUrl) return String(globalSettings.downloadUrl)
  const address = new URL(APP, asked)
  if (LOOPBACK.test(address.hostname)) address.hostname = inNetwork() ?? address.hostname
  return address.href
}

/** The app's address, for a phone to scan. */
export const appQrCode = async (asked: string) =>
  new Uint8Array(await toBuffer(appAddress(asked), { width: 440, margin: 0, color: { dark: '#1D2129' } }))
