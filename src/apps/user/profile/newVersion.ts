import { app } from '@/services/config'
import { getGlobalSetting } from '@/services/settings'

export const isNewer = (version: string, than: string) => version.localeCompare(than, undefined, { numeric: true }) > 0

/** The version that the server offers, when it is newer than this one. */
export function newVersion(): string {
  const newest = (getGlobalSetting('appVersion') ?? '') as string
  return isNewer(newest, app.version) ? newest : ''
}

/** the user may have said no to it */
let offered = ''

/** Offers a new version by itself, each only once. */
export async function offerNewVersion(settings: Promise<unknown>) {
  await settings
  const version = newVersion()
  if (!version || version === offered) return
  offered = version
  const { offer } = await import('./checkUpdate')
  await offer(version)
}
