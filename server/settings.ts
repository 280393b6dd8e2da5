import packageJson from '../package.json' with { type: 'json' }
import type { ContentSettings, GlobalSettings } from '@/model/settings'
import { MAX_FILE_SIZE_KEY, MAX_MEMBER_COUNT_KEY, NEEDIMAGECODE_KEY } from '@/model/constants'

/** Settings that the server publishes. Tests switch them; features add the groups of their contents. */
export const globalSettings: GlobalSettings = {
  /** the newest one, for the app's own update check */
  appVersion: packageJson.version,
  /** where people get the app; empty where each call says it itself */
  downloadUrl: process.env.APP_URL ?? '',
  [MAX_FILE_SIZE_KEY]: 200 * 1024 * 1024,
  [MAX_MEMBER_COUNT_KEY]: 0,
  [NEEDIMAGECODE_KEY]: false,
}

export const contentSettings: ContentSettings = {}

export function contentSetting(group: string, values: Record<string, unknown>) {
  contentSettings[group] = { ...contentSettings[group], ...values }
}
