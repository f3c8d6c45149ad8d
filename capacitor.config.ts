// The app on a phone.
import { existsSync, readFileSync } from 'node:fs';

/** Without this file of Google's, the plugin for notifications would end the app on Android. */
const hasNotifications = existsSync('native/android/app/google-services.json');
const packages = Object.keys(JSON.parse(readFileSync('package.json', 'utf8')).dependencies);

export default {
  appId: 'app.tolvaro',
  appName: 'Tolvaro',
  webDir: 'dist',
  backgroundColor: '#eff2f6', // that of the page: it is visible for a moment where the keyboard was
  server: { cleartext: true }, // a company's own server often has no certificate …
  android: {
    minWebViewVersion: 111, // with an older one, MainActivity asks the user to update it
    allowMixedContent: true, // … and the app shows pictures from it
    includePlugins: packages.filter((name) => hasNotifications || name !== '@capacitor/push-notifications'),
  },
  plugins: {
    CapacitorHttp: { enabled: true }, // requests are sent by the phone itself, so that the server need not allow the app's pages
    SplashScreen: { launchAutoHide: false },
    SystemBars: { style: 'DARK', initialViewportFitValueHint: 'cover' }, // white icons on the dark header
    Keyboard: { style: 'LIGHT', autoBackdropColor: 'auto' }, // light like the app, and behind its round corners is the colour of the page
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] }, // also while the app is in the foreground
  },
};
