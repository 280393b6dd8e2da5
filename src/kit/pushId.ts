import { phoneSystem } from './phone'
import { randomId } from './randomId'
import { storage } from './storage'

const KEY = 'push.clientId'

/** Registering without the push service's keys ends Android's app, and nothing can catch that. */
const hasService = phoneSystem === 'ios' || (phoneSystem === 'android' && !!import.meta.env.VITE_ANDROID_PUSH)

function ownId(): string {
  const id = storage.get<string>(KEY) ?? randomId()
  storage.set(KEY, id)
  return id
}

/**
 * By this id the server finds this device among a user's others. A phone's push service gives it, and may give another
 * one while the app runs.
 */
export async function followPushId(hear: (id: string) => void) {
  if (!hasService) return hear(ownId())
  const { PushNotifications } = await import('@capacitor/push-notifications')
  await PushNotifications.addListener('registration', ({ value }) => hear(value))
  await PushNotifications.addListener('registrationError', () => hear(ownId()))
  await PushNotifications.requestPermissions()
  await PushNotifications.register()
}
