/*
 * Scans a QR code and goes where it leads. scanQRCode gets the text from the camera and passes it
 * to parseQRCode, which lets appCode classify it and then opens an event, the login page or a
 * link. parseQRCode throws for a text without a meaning; scanQRCode catches that and answers
 * undefined.
 */
import { navigateTo } from '@/kit/pages'
import { scan, toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'
import { appCode } from '../appCode'
import { openLink } from './links'

const MESSAGE_MS = 2500

export interface ScanResult {
  scanType?: string
  result: string
}

/** Opens what a QR code leads to. */
export async function parseQRCode({ result: text }: ScanResult): Promise<{ newPage: true } | undefined> {
  const code = appCode(text, String($utils.uiService.getGlobalSetting('downloadUrl') ?? ''))
  if (code?.kind === 'event') {
    const object = { idCode: code.value, classCodes: [EventClass.Main], _isFromSubEventItemRefer: true }
    // Not awaited, so newPage is reported before the event's page has opened.
    void $utils.uiService.enterField({ group: $utils.DC.GroupSovv.detailPage }, { object })
    return { newPage: true }
  }
  if (code?.kind === 'login') {
    // the token is a login: it stays out of the address and the log
    await navigateTo({ url: '/pages/apps/auth/pages/FrmScanLogin', options: { body: { token: code.value } } })
    return { newPage: true }
  }
  // This also catches an undefined code, so only links get past it.
  if (code?.kind !== 'link') throw new Failure(`无法解析二维码内容：${text}`)
  await openLink({ vars: { link: code.value } })
}

export async function scanQRCode(): Promise<{ newPage: true } | undefined> {
  const result = await scan().catch(error => {
    $utils.qnLogs.log('扫码失败', error)
    toast('无法使用相机，请允许后重试', { duration: MESSAGE_MS })
    return null
  })
  if (result === null) return undefined
  try {
    return await parseQRCode({ scanType: 'QR_CODE', result })
  } catch (error) {
    // A Failure already marked as shown gets no second toast.
    if (error instanceof Failure && !error.shown) toast(error.message, { duration: MESSAGE_MS })
    return undefined
  }
}
