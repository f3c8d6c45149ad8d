// The page's half of Capacitor's bridge, and what the phone itself does with a page: it serves the app, and it opens other addresses outside of it.
import { readFileSync } from 'node:fs';
import config from '../capacitor.config.ts';
import { installedPlugins } from './installed.ts';
import type { System } from './plugin.ts';

/** The address of the app. On iOS it is capacitor://localhost, which Chromium doesn't know. */
export const HOME = 'https://localhost';

const bridges = { android: '@capacitor/android/capacitor/src/main', ios: '@capacitor/ios/Sources/Capacitor' };

/** Runs in each page before the app. `toPhone` takes a call, and its result is the answer; `fromPhone` gets events; `leave` gets addresses outside the app. */
export const pageScript = (system: System): string => `if (location.origin === '${HOME}' && self === top) {
  self.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
  self.CapacitorNativeConfig = { cookiesEnabled: false, httpEnabled: ${config.plugins.CapacitorHttp.enabled} };
  self.WEBVIEW_SERVER_URL = '${HOME}';
  const postMessage = (call) => void toPhone(typeof call === 'string' ? call : JSON.stringify(call)).then((answer) => answer && fromPhone(answer));
  ${system === 'android' ? 'self.androidBridge = { postMessage }' : 'self.webkit = { messageHandlers: { bridge: { postMessage } } }'};
  self.fromPhone = (message) => ${system === 'android' ? 'androidBridge.onmessage({ data: message })' : 'Capacitor.fromNative(JSON.parse(message))'};
  ${readFileSync(`node_modules/${bridges[system]}/assets/native-bridge.js`, 'utf8')}
  Capacitor.PluginHeaders = ${JSON.stringify(installedPlugins(system))};
  for (const { name } of Capacitor.PluginHeaders) Capacitor.Plugins[name] = { addListener: (event, callback) => Capacitor.addListener(name, event, callback) };
  navigation.addEventListener('navigate', (event) => {
    const { url } = event.destination;
    if (/^(data|blob):/.test(url) || new URL(url).origin === '${HOME}') return;
    event.preventDefault();
    void leave(url);
  });
}`;
