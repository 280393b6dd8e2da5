import type { CapacitorConfig } from '@capacitor/cli'

/** The phone apps in `android/` and `ios/`; `npm run phone` brings the built pages into them. */
export default {
  appId: 'com.vantrel.app',
  appName: 'Vantrel',
  webDir: 'dist-phone',
  backgroundColor: '#F4F5F6',
  android: {
    // a team server in the same wifi has no certificate, while the app's own pages count as safe ones
    allowMixedContent: process.env.VITE_SERVER_ROOT?.startsWith('http:') ?? false,
  },
  plugins: {
    // LIGHT: dark text on a light bar
    StatusBar: { style: 'LIGHT', backgroundColor: '#F7F8FA' },
    // while the app is in front its own socket brings the news
    PushNotifications: { presentationOptions: [] },
  },
} satisfies CapacitorConfig
