import { reactive } from 'vue'
import { storage } from '@/kit/storage'
import type { ContentSettings, GlobalSettings } from '@/model/settings'
import { qnLogs } from './logs'

/**
 * Settings that the server publishes. They are kept between starts, so that reads answer at once; an answer of the
 * server replaces them key by key and removes nothing.
 */
function kept<Settings extends Record<string, unknown>>(storageKey: string) {
  const values = reactive({}) as Settings
  return {
    values,
    loadStored() {
      try {
        const text = storage.get<string>(storageKey)
        if (!text) return
        const stored = JSON.parse(text) as Settings
        for (const key of Object.keys(values)) delete values[key]
        Object.assign(values, stored)
      } catch (error) {
        qnLogs.log('加载配置出错', error)
      }
    },
    merge(object?: Settings | null) {
      if (!object) return
      Object.assign(values, object)
      try {
        storage.set(storageKey, JSON.stringify(values))
      } catch (error) {
        qnLogs.log('缓存配置出错', error)
      }
    },
  }
}

export const globalSettings = kept<GlobalSettings>('global_settings')
export const contentSettings = kept<ContentSettings>('global_content_settings')

export const getGlobalSetting = (key: string) => globalSettings.values[key] || null
export const contentSettingLoaded = (group: string) => !!contentSettings.values[group]
export const getContentSettingGroup = (group: string) => contentSettings.values[group]
export const getContentSetting = (group: string, key: string) => {
  const record = contentSettings.values[group]
  return record ? record[key] : null
}
