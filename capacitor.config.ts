import { loadEnv } from 'vite'

const { VITE_UPDATE_KEY } = loadEnv('production', process.cwd())

/** The native shell around the built app. */
export default {
  appId: 'app.fenwyn.stories',
  appName: 'Fenwyn',
  webDir: 'dist',
  // Opens when the page doesn't load, or when the phone's web view is too old for it.
  server: { errorPath: 'webview.html' },
  android: { minWebViewVersion: 111 },
  plugins: {
    CapacitorUpdater: {
      // The app decides itself when to look, to download and to switch.
      autoUpdate: 'off',
      statsUrl: '',
      appReadyTimeout: 30_000,
      resetWhenUpdate: true,
      autoDeleteFailed: true,
      autoDeletePrevious: true,
      publicKey: VITE_UPDATE_KEY,
    },
  },
}
