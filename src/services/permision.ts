import { device } from '@/kit/device'
import { permissions, type Guarded } from '@/kit/permissions'

const guarded: Record<string, Guarded> = { record: 'microphone', camera: 'camera', location: 'geolocation' }

export const permision = {
  get isIOS() {
    return device.system === 'ios'
  },
  /** 1: go ahead; 0: the user has refused, which only the phone's settings can change. */
  requestIOS: async (key: string): Promise<0 | 1> => ((await permissions.state(guarded[key])) === 'denied' ? 0 : 1),
  gotoAppSetting: () => device.openAppSettings(),
}
