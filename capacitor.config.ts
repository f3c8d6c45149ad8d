// The app on a phone.
export default {
  appId: 'app.tolvaro',
  appName: 'Tolvaro',
  webDir: 'dist',
  server: { cleartext: true }, // a company's own server often has no certificate …
  android: { allowMixedContent: true }, // … and the app shows its reception page in a frame
  plugins: {
    CapacitorHttp: { enabled: true }, // calls leave from the phone's side, where the server needs to know nothing of our pages
    SplashScreen: { launchAutoHide: false },
    SystemBars: { style: 'DARK', initialViewportFitValueHint: 'cover' }, // white signs on the dark header
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] }, // while the app is in front, too
  },
};
