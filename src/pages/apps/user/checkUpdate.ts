import { dispatch } from '@/app/actions'
import { app } from '@/app/config'
import { onPhone } from '@/kit/phone'
import { restart } from '@/kit/restart'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { globalSettings } from '@/services/settings'

const setting = (name: string) => ($utils.uiService.getGlobalSetting(name) ?? '') as string

/** The server knows the newest version. A browser has it after a new start, a phone from where the app is offered. */
export async function checkUpdate() {
  showLoading()
  try {
    await globalSettings.load()
    hideLoading()
    const newest = setting('appVersion')
    if (newest.localeCompare(app.version, undefined, { numeric: true }) <= 0) return toast('已是最新版本')
    const { confirm } = await modal({ title: '发现新版本', content: newest, confirmText: '更新' })
    if (!confirm) return
    if (onPhone) await dispatch('apps/common/openLink', { vars: { link: setting('downloadUrl') } })
    else restart()
  } catch (error) {
    hideLoading()
    showFailure(error)
  }
}
