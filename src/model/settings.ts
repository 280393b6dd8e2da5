import { bff } from './codes'

export type GlobalSettings = Record<string, unknown>
/** group name -> the group's record, often from class code to what that class shows */
export type ContentSettings = Record<string, Record<string, unknown>>

export const getGlobalSettings = bff<unknown, GlobalSettings>('kelbo.team.mobile.config.bff.init.getGlobalSettings')
export const loadSettings = bff<unknown, ContentSettings>('kelbo.base.settings.bff.loadSettings')
