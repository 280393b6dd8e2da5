import { scanner, type ScanResult } from '@/kit/scanner'
import { toast } from '@/kit/voices'
import { $utils } from '@/services'
import { followCode, type Led } from './followCode'
import { requestPermissions } from '../device/actions'

const MESSAGE_MS = 2500

type Scanned = Partial<ScanResult> & { result: string; hideLoading?: boolean }

/** Does what the text of a QR code asks for. */
export const parseQRCode = ({ result, hideLoading }: Scanned): Promise<Led> => followCode(result, !hideLoading)

/** Looks for a QR code through the camera and does what it asks for. Whatever goes wrong has been said when it rejects. */
export async function scanQRCode(): Promise<Led> {
  if ((await requestPermissions(['android.permission.CAMERA'])) !== 1) return Promise.reject()
  const scanned = await scanner.scan().catch(error => {
    $utils.qnLogs.log('扫码失败', error)
    throw undefined
  })
  $utils.qnLogs.log('扫码结果', scanned.scanType)
  return parseQRCode(scanned).catch((error?: { message?: string; shown?: boolean }) => {
    if (error?.message && !error.shown) toast(error.message, { duration: MESSAGE_MS })
    throw error && Object.assign(error, { shown: true })
  })
}
