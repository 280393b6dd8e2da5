import { dispatch } from '@/apps/actions'
import { onPhone } from '@/kit/phone'
import { restart } from '@/kit/restart'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { showFailure } from '@/services/failure'
import { getGlobalSetting, globalSettings } from '@/services/settings'
import { newVersion } from './newVersion'

/** A browser has the new version after a new start, a phone gets it from where the app is offered. */
export async function offer(version: string) {
  const { confirm } = await modal({ title: '发现新版本', content: version, confirmText: '更新' })
  if (!confirm) return
  if (onPhone) await dispatch('apps/common/openLink', { vars: { link: String(getGlobalSetting('downloadUrl') ?? '') } })
  else restart()
}

/** For whoever asks for it: says also when there is none. */
export async function checkUpdate() {
  showLoading()
  try {
    await globalSettings.load()
    hideLoading()
    const version = newVersion()
    if (version) await offer(version)
    else toast('已是最新版本')
  } catch (error) {
    hideLoading()
    showFailure(error)
  }
}
