import { onPhone, phoneSystem } from './phone'

/** What the system asks the user about. For everything else it has pickers of its own, which ask nothing. */
export type Guarded = 'camera' | 'microphone' | 'geolocation' | 'contacts' | 'calendar'

interface Plugin {
  check(): Promise<string>
  ask(): Promise<string>
}

/** Phones answer through them, since a web view always says "prompt". */
const plugins: Record<Guarded, () => Promise<Plugin>> = {
  camera: async () => {
    const { Camera } = await import('@capacitor/camera')
    return {
      check: async () => (await Camera.checkPermissions()).camera,
      ask: async () => (await Camera.requestPermissions({ permissions: ['camera'] })).camera,
    }
  },
  microphone: async () => {
    const { Microphone } = await import('@mozartec/capacitor-microphone')
    return {
      check: async () => (await Microphone.checkPermissions()).microphone,
      ask: async () => (await Microphone.requestPermissions()).microphone,
    }
  },
  geolocation: async () => {
    const { Geolocation } = await import('@capacitor/geolocation')
    // somebody may allow his rough position alone
    const best = ({ location, coarseLocation }: { location: string; coarseLocation: string }) =>
      coarseLocation === 'granted' ? coarseLocation : location
    return {
      check: async () => best(await Geolocation.checkPermissions()),
      ask: async () => best(await Geolocation.requestPermissions()),
    }
  },
  contacts: async () => {
    const { Contacts } = await import('@capacitor-community/contacts')
    return {
      check: async () => (await Contacts.checkPermissions()).contacts,
      ask: async () => (await Contacts.requestPermissions()).contacts,
    }
  },
  calendar: async () => {
    const { CalendarPermissionScope, CapacitorCalendar } = await import('@ebarooni/capacitor-calendar')
    return {
      check: async () =>
        (await CapacitorCalendar.checkPermission({ scope: CalendarPermissionScope.READ_CALENDAR })).result,
      ask: async () => (await CapacitorCalendar.requestFullCalendarAccess()).result,
    }
  },
}

/** Android tells apart who refused once, and may be asked again. */
const stateOf = (answer: string): PermissionState =>
  answer === 'denied' ? 'denied' : answer.startsWith('prompt') ? 'prompt' : 'granted'

async function stateInBrowser(of: Guarded): Promise<PermissionState> {
  const status = await navigator.permissions?.query({ name: of as PermissionName }).catch(() => null)
  return status?.state ?? 'prompt'
}

/** Who takes one back ends the app by it. A tap that had to wait for the answer once more would open no picker. */
const granted = new Set<Guarded>()

export const permissions = {
  system: phoneSystem,
  /** "prompt": the system would ask the user. */
  async state(of?: Guarded): Promise<PermissionState> {
    if (!of || granted.has(of)) return 'granted'
    if (!onPhone) return stateInBrowser(of)
    // a phone whose positioning is switched off answers with an error: whoever uses it says so
    const answer = await (await plugins[of]()).check().catch(() => undefined)
    if (answer && stateOf(answer) === 'granted') granted.add(of)
    return stateOf(answer ?? 'granted')
  },
  /** Has the phone ask the user now. "prompt": refused, but he may be asked again. */
  async ask(of: Guarded): Promise<PermissionState> {
    return stateOf(await (await plugins[of]()).ask())
  },
}
