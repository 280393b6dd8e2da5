import { reactive } from 'vue'
import { storage } from '@/kit/storage'
import type { BffCode } from '@/model/codes'
import { getGlobalSettings, loadSettings, type ContentSettings, type GlobalSettings } from '@/model/settings'
import { executeBffAction } from './calls'
import { qnLogs } from './logs'
import type { CallParams } from './params'

/**
 * Settings that the server publishes. They are kept between starts, so that reads answer at once; an answer of the
 * server replaces them key by key and removes nothing.
 */
function kept<Settings extends Record<string, unknown>>(storageKey: string, code: BffCode<unknown, Settings>) {
  const values = reactive({}) as Settings

  function loadStored() {
    try {
      const text = storage.get<string>(storageKey)
      if (!text) return
      const stored = JSON.parse(text) as Settings
      for (const key of Object.keys(values)) delete values[key]
      Object.assign(values, stored)
    } catch (error) {
      qnLogs.log('加载配置出错', error)
    }
  }

  function merge(object?: Settings | null) {
    if (!object) return
    Object.assign(values, object)
    if (!storage.set(storageKey, JSON.stringify(values))) qnLogs.log('缓存配置出错')
  }

  /** What was stored counts until the server has answered. */
  async function load(params: CallParams = {}): Promise<Settings> {
    loadStored()
    const { result } = await executeBffAction(code, params)
    merge(result)
    return result
  }

  return { values, loadStored, merge, load }
}

export const globalSettings = kept<GlobalSettings>('global_settings', getGlobalSettings)
export const contentSettings = kept<ContentSettings>('global_content_settings', loadSettings)

export const getGlobalSetting = (key: string) => globalSettings.values[key] || null
export const getContentSettingGroup = (group: string) => contentSettings.values[group]
export const getContentSetting = (group: string, key: string) => {
  const record = contentSettings.values[group]
  return record ? record[key] : null
}
