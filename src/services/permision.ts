import { device } from '@/kit/device'
import { permissions, type Guarded } from '@/kit/permissions'

const guarded: Record<string, Guarded> = {
  record: 'microphone',
  camera: 'camera',
  location: 'geolocation',
  contact: 'contacts',
  calendar: 'calendar',
}

export const permision = {
  get isIOS() {
    return device.system === 'ios'
  },
  /** 1: go ahead; 0: the user has refused, which only the phone's settings can change. */
  async requestIOS(key: string): Promise<0 | 1> {
    const of = guarded[key]
    const state = await permissions.state(of)
    return (of && state === 'prompt' ? await permissions.ask(of) : state) === 'granted' ? 1 : 0
  },
  gotoAppSetting: () => device.openAppSettings(),
}
