/** Android sorts an app's notifications into channels, each of which the user can switch off. */
export interface NotificationChannel {
  id: string
  name: string
  /** 0: switched off */
  importance?: number
}

/** The module, not the plugin: that answers to `then` as to every other name, so a promise of it would never end. */
const plugin = () => import('@capacitor/push-notifications')
const DEFAULT_IMPORTANCE = 3

export const notifications = {
  channels: async (): Promise<NotificationChannel[]> =>
    (await (await plugin()).PushNotifications.listChannels()).channels,
  createChannel: async (id: string, name: string) =>
    (await plugin()).PushNotifications.createChannel({ id, name, importance: DEFAULT_IMPORTANCE }),
  /** The system's page with the app's channels. */
  async openSettings() {
    const { AndroidSettings, NativeSettings } = await import('capacitor-native-settings')
    await NativeSettings.openAndroid({ option: AndroidSettings.AppNotification })
  },
}
