import { ref } from 'vue'
import { onPhone, phoneSystem } from './phone'
import { randomId } from './randomId'
import { storage } from './storage'

interface DeviceInfo {
  maker: string
  brand: string
  model: string
}

const ID_KEY = 'device.id'

const wideScreen = globalThis.matchMedia?.('(min-width: 768px)')
const wide = ref(wideScreen?.matches ?? false)
wideScreen?.addEventListener('change', event => (wide.value = event.matches))

const brands = ['HUAWEI', 'HONOR', 'Xiaomi', 'Redmi', 'OPPO', 'OnePlus', 'realme', 'vivo']

/** A browser names an Android phone's model at most, and some makers write their name into it: "; HUAWEI P60 Build/…". */
function infoOfBrowser(userAgent: string): DeviceInfo {
  const apple = /iPhone|iPad|Macintosh/.exec(userAgent)?.[0]
  if (apple) return { maker: 'Apple', brand: 'Apple', model: apple }
  const brand = brands.find(name => userAgent.toLowerCase().includes(name.toLowerCase())) ?? ''
  const model = /Android[^;)]*; ([^;)]+?)(?: Build\/[^;)]*)?[;)]/.exec(userAgent)?.[1] ?? ''
  return { maker: brand === 'Redmi' ? 'Xiaomi' : brand, brand, model }
}

/** For what a device may lack or refuse without the user missing anything. */
async function attempt(work: () => unknown): Promise<void> {
  try {
    await work()
  } catch {
    // nothing to do: the app works the same without it
  }
}

const lock = (orientation: 'portrait' | 'landscape') =>
  attempt(async () => {
    if (onPhone) await (await import('@capacitor/screen-orientation')).ScreenOrientation.lock({ orientation })
  })

export const device = {
  system: phoneSystem,
  /** False is sure; a network that is there may still lead nowhere. */
  isOnline: () => navigator.onLine,
  /** the wide layout: dialogs open in a frame of the page; reactive */
  isWide: () => wide.value,

  async info(): Promise<DeviceInfo> {
    if (!onPhone) return infoOfBrowser(globalThis.navigator?.userAgent ?? '')
    const { manufacturer, model } = await (await import('@capacitor/device')).Device.getInfo()
    return { maker: manufacturer, brand: manufacturer, model }
  },
  /** of the installed package; a browser has none */
  async appVersion(): Promise<string> {
    return onPhone ? (await (await import('@capacitor/app')).App.getInfo()).version : ''
  },
  /** stays the same on this device until the app's storage is emptied */
  deviceId(): string {
    const id = storage.get<string>(ID_KEY) ?? randomId()
    storage.set(ID_KEY, id)
    return id
  },
  /** Neither browsers nor today's phones tell an app their network address. */
  mac: () => '',

  lockPortrait: () => lock('portrait'),
  lockLandscape: () => lock('landscape'),
  /** for films, which people turn the phone for */
  freeOrientation: () =>
    attempt(async () => {
      if (onPhone) await (await import('@capacitor/screen-orientation')).ScreenOrientation.unlock()
    }),
  /** the figure on the app's icon; 0 removes it */
  setBadge: (count: number) =>
    attempt(async () => {
      if (onPhone) await (await import('@capawesome/capacitor-badge')).Badge.set({ count })
      else await navigator.setAppBadge?.(count)
    }),
  /** A short one, felt rather than heard; some devices can't. */
  vibrate: () => void globalThis.navigator?.vibrate?.(12),
  /** The phone's page of settings for this app. */
  openAppSettings: () =>
    attempt(async () => {
      if (!onPhone) return
      const { AndroidSettings, IOSSettings, NativeSettings } = await import('capacitor-native-settings')
      await NativeSettings.open({ optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App })
    }),
  /** Android's bars over and under the app. Old web views don't know how tall the upper one is, so it keeps its own place. */
  keepStatusBarApart: () =>
    attempt(async () => {
      if (phoneSystem === 'android')
        await (await import('@capacitor/status-bar')).StatusBar.setOverlaysWebView({ overlay: false })
    }),
  setNavigationBarColor: (color: string) =>
    attempt(async () => {
      if (phoneSystem !== 'android') return
      const { NavigationBar } = await import('@capgo/capacitor-navigation-bar')
      await NavigationBar.setNavigationBarColor({ color, darkButtons: true })
    }),
}
