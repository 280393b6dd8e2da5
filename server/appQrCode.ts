import { networkInterfaces } from 'node:os'
import { toBuffer } from 'qrcode'

const inNetwork = () =>
  Object.values(networkInterfaces())
    .flat()
    .find(address => address?.family === 'IPv4' && !address.internal)?.address

const LOOPBACK = /^(localhost|127\..*|\[::1\])$/

/** The app's address, for a phone to scan. "localhost" would be the phone itself, so this computer's address stands for it. */
export async function appQrCode(asked: string, path: string) {
  const address = new URL(path, asked)
  if (LOOPBACK.test(address.hostname)) address.hostname = inNetwork() ?? address.hostname
  return new Uint8Array(await toBuffer(address.href, { width: 440, margin: 0, color: { dark: '#1D2129' } }))
}
