import type { ContentSettings, GlobalSettings } from '@/model/settings'
import type { CallParams } from '@/services/params'
import { contentSettings, globalSettings } from '@/services/settings'

export const loadGlobalSettings = (params?: CallParams): Promise<GlobalSettings> => globalSettings.load(params)
export const loadContentSettings = (params?: CallParams): Promise<ContentSettings> => contentSettings.load(params)
