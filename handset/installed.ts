// The plugins of the built app and their methods, as the bridge tells them to the page. They are read from the native sources of the installed packages, so
// that the app sees no method that a phone doesn't have.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { System } from './plugin.ts';

interface Header { readonly name: string; readonly methods: readonly { readonly name: string; readonly rtype?: string }[] }

const MODULES = 'node_modules';

const sources = {
  android: {
    own: '@capacitor/android/capacitor/src/main/java/com/getcapacitor/plugin', plugin: 'android/src/main',
    name: /@CapacitorPlugin\(\s*name = "(\w+)"|@CapacitorPlugin\b[^]*?\bclass (\w+)/,
    method: /@PluginMethod(?:\((?:returnType = PluginMethod\.RETURN_(?<type>\w+))?\))?\s+(?:@\w+(?:\([^)]*\))?\s+)*(?:public void|(?:override )?fun) (?<name>\w+)/g,
  },
  ios: {
    own: '@capacitor/ios/Sources/Capacitor/Plugins', plugin: 'ios',
    name: /jsName = "(\w+)"|CAP_PLUGIN\(\w+, "(\w+)"/,
    method: /(?:CAPPluginMethod\(name: "|CAP_PLUGIN_METHOD\()(?<name>\w+)"?, (?:returnType: )?CAPPluginReturn(?<type>\w+)/g,
  },
};

/** What each plugin inherits. */
const inherited = [
  { name: 'addListener' }, { name: 'removeListener' }, { name: 'removeAllListeners', rtype: 'promise' },
  { name: 'checkPermissions', rtype: 'promise' }, { name: 'requestPermissions', rtype: 'promise' },
];

export function installedPlugins(system: System): Header[] {
  const { own, plugin, name, method } = sources[system];
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8')) as { dependencies: object };
  const folders = [own, ...Object.keys(dependencies).map((dependency) => join(dependency, plugin))].map((folder) => join(MODULES, folder)).filter((folder) => existsSync(folder));
  const files = folders.flatMap((folder) => readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)));
  return files.filter((file) => /\.(java|kt|swift|m)$/.test(file)).flatMap((file) => {
    const source = readFileSync(file, 'utf8');
    const [, ...names] = name.exec(source) ?? [];
    const methods = [...source.matchAll(method)].map(({ groups }) => ({ name: groups!.name!, rtype: (groups!.type ?? 'promise').toLowerCase() }));
    return names.length > 0 ? { name: names.find(Boolean)!, methods: [...inherited, ...methods] } : [];
  });
}
