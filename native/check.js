// Checks what make.js has made. What Capacitor's template or a plugin no longer takes would otherwise be missed on a phone only.
import { deepEqual } from 'node:assert/strict';
import { existsSync, readFileSync, realpathSync } from 'node:fs';
import { glob } from 'node:fs/promises';
import { relative } from 'node:path';
import { DOMParser } from '@xmldom/xmldom';
import { parse } from 'plist';

process.chdir(`${import.meta.dirname}/..`);
const read = (file) => readFileSync(file, 'utf8');
const files = (pattern) => Array.fromAsync(glob(pattern));
const elements = (file) => [...new DOMParser().parseFromString(read(file), 'text/xml').getElementsByTagName('*')]; // throws if a tag isn't closed
const none = (missing, what) => deepEqual(missing.map(String), [], what);
const { dependencies } = JSON.parse(read('package.json'));
const plugins = Object.keys(dependencies).filter((name) => JSON.parse(read(`node_modules/${name}/package.json`)).capacitor);

// Android: our settings are there, and what they and the template refer to.
const main = 'android/app/src/main';
const isLike = (one) => (other) => other.tagName === one.tagName && (one.children.length > 0 || other.textContent === one.textContent)
  && [...one.attributes].every(({ name, value }) => other.getAttribute(name) === value);
for (const file of await files(`native/${main}/**/*.xml`)) {
  const made = elements(file.replace('native/', ''));
  none(elements(file).filter((one) => !made.some(isLike(one))), `${file}: missing in the project`);
}
const resources = [...await files(`${main}/res/**/*.xml`), ...await files('node_modules/@capacitor/android/capacitor/src/main/res/**/*.xml')];
const known = resources.flatMap((file) => [`@${file.split('/').at(-2).split('-')[0]}/${file.split('/').at(-1).split('.')[0]}`,
  ...elements(file).map((one) => `@${one.tagName}/${one.getAttribute('name')}`)]);
const java = (await files(`${main}/java/**/*.java`)).flatMap((file) => read(file).match(/(?<=\bR\.)\w+\.\w+/g) ?? []).map((name) => `@${name.replace('.', '/')}`);
const used = [`${main}/AndroidManifest.xml`, ...resources].flatMap((file) => read(file).match(/@(?!android)\w+\/[\w.]+/g) ?? []).concat(java);
none(used.filter((name) => !known.includes(name)), 'Android: no such resource');
none(elements(`${main}/res/values/styles.xml`).filter((one) => one.tagName === 'style' && !one.getAttribute('parent')), 'Android: the template has another name for this style');

// Gradle: the app reads these settings, and no plugin asks for what this version no longer has.
const script = read('android/app/build.gradle');
none(['targetSdkVersion', 'androidxActivityVersion'].filter((name) => !script.includes(`rootProject.ext.${name}`)), 'Gradle: the app ignores this setting');
none(plugins.filter((name) => /proguard-android\.txt|jcenter\(\)|^apply plugin: '.*kotlin/m.test(read(`node_modules/${name}/android/build.gradle`))), 'Gradle: the plugin is too old');

// iPhones: the files of the Xcode project are there, and each permission that a plugin asks for has a reason.
const xcode = read('ios/App/App.xcodeproj/project.pbxproj');
const parts = [...xcode.matchAll(/path = "?([^";]+)"?; sourceTree = "<group>"|CODE_SIGN_ENTITLEMENTS = App\/([^;]+)/g)].map(([, file, entitlements]) => file ?? entitlements);
none(parts.filter((file) => !existsSync(`ios/App/App/${file}`) && !existsSync(`ios/App/${file}`)), 'Xcode: no such file');
for (const file of await files('ios/App/App/*.{plist,entitlements,xcprivacy}')) parse(read(file));
const list = parse(read('ios/App/App/Info.plist'));
const swift = (await Promise.all(plugins.map((name) => files(`node_modules/${name}/ios/**/*.swift`)))).flat();
none(swift.flatMap((file) => read(file).match(/"\w+UsageDescription"/g) ?? []).filter((key) => !list[JSON.parse(key)]), 'Info.plist: a plugin wants a text');
const folders = plugins.map((name) => realpathSync(`node_modules/${name}`));
none(folders.flatMap((folder) => [...read(`${folder}/Package.swift`).matchAll(/path: "(.+)"/g)].map(([, path]) => `${folder}/${path}`)).filter((path) => !existsSync(path)),
  'Xcode: a plugin has no such folder');

// Both have all plugins. Without Google's file Android has none for notifications.
const android = JSON.parse(read(`${main}/assets/capacitor.plugins.json`)).map(({ pkg }) => pkg);
if (!existsSync('native/android/app/google-services.json')) android.push('@capacitor/push-notifications');
const swiftPackages = read('ios/App/CapApp-SPM/Package.swift');
none(plugins.filter((name) => !android.includes(name)), 'Android: no such plugin');
none(plugins.filter((name) => !swiftPackages.includes(`"${relative('ios/App/CapApp-SPM', realpathSync(`node_modules/${name}`))}"`)), 'Xcode: no such plugin');

console.log(`The projects in android/ and ios/ are complete, with ${plugins.length} plugins each.`);
