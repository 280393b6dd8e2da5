import { device } from '@/kit/device'

/** What the web view can be asked about. For the rest the system itself asks the user when it is first used. */
const names: Record<string, string> = { record: 'microphone', camera: 'camera', location: 'geolocation' }

export const permision = {
  get isIOS() {
    return device.system === 'ios'
  },
  /** 1: go ahead; 0: the user has refused, which only the phone's settings can change. */
  async requestIOS(key: string): Promise<0 | 1> {
    const name = names[key] as PermissionName | undefined
    const state = name && (await navigator.permissions?.query({ name }).catch(() => null))
    return state && state.state === 'denied' ? 0 : 1
  },
  gotoAppSetting: () => device.openAppSettings(),
}
