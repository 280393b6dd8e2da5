/*
 * Loads global and content settings in the same way: stored values first, then the server's reply
 * merged into the shared settings. Callers get the bare reply, not the merged settings.
 */
import type { ContentSettings, GlobalSettings } from '@/model/settings'
import { getGlobalSettings, loadSettings } from '@/model/settings'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import { contentSettings, globalSettings } from '@/services/settings'

/** Answers what was stored at once and refreshes it from the server. */
export async function loadGlobalSettings(params?: CallParams): Promise<GlobalSettings> {
  globalSettings.loadStored()
  // A rejection here skips the merge and passes on to the caller.
  const { result } = await $utils.uiService.executeBffAction(getGlobalSettings, params)
  globalSettings.merge(result)
  return result
}

export async function loadContentSettings(params?: CallParams): Promise<ContentSettings> {
  contentSettings.loadStored()
  const { result } = await $utils.uiService.executeBffAction(loadSettings, params)
  contentSettings.merge(result)
  return result
}
