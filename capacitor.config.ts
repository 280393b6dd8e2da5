import type { CapacitorConfig } from '@capacitor/cli'

/** The phone app: `npx cap add android` makes the native project, `npm run phone` brings the built pages into it. */
export default {
  appId: 'com.vantrel.app',
  appName: 'Vantrel',
  webDir: 'dist',
  backgroundColor: '#F4F5F6',
  plugins: {
    // LIGHT: dark text on a light bar
    StatusBar: { style: 'LIGHT', backgroundColor: '#F7F8FA' },
    // while the app is in front its own socket brings the news
    PushNotifications: { presentationOptions: [] },
  },
} satisfies CapacitorConfig
