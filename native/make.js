// Makes the native projects anew, in android/ and ios/: Capacitor's template, with what lies here in android/ and ios/ laid over it.
import { execSync } from 'node:child_process';
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { build, parse } from 'plist';
import { drawForAndroid, drawForIphones } from './icon.js';
import { addToXcode, lay, replace } from './template.js';

process.chdir(`${import.meta.dirname}/..`);
const { APP_VERSION = '1.0', APP_BUILD = '1', APPLE_TEAM = '' } = process.env;
const run = (command) => execSync(command, { stdio: 'inherit' });

run('npm run build');
for (const system of ['android', 'ios']) {
  await rm(system, { recursive: true, force: true });
  run(`cap add ${system}`);
}

// Two plugins are older than the template: one names settings that Android's build no longer has, the other tests that it doesn't contain.
await replace('node_modules/capacitor-email-composer/android/build.gradle', { 'proguard-android.txt': 'proguard-android-optimize.txt' });
await replace('node_modules/@capacitor-community/file-opener/Package.swift', {
  [`path: "ios/Plugin"),
        .testTarget(
            name: "FileOpenerPluginTests",
            dependencies: ["FileOpenerPlugin"],
            path: "ios/PluginTests")`]: 'path: "ios/Plugin")',
});

// Android
const resources = 'android/app/src/main/res';
for (const folder of await readdir(resources)) if (/^(drawable|mipmap)/.test(folder)) await rm(`${resources}/${folder}`, { recursive: true }); // the template's icon
await lay('native/android', 'android');
await drawForAndroid(`${resources}/drawable/mark.xml`);
await replace('android/variables.gradle', { 'targetSdkVersion = 37': 'targetSdkVersion = 36' }); // from 37 on, the user must allow a server in his own network
await replace('android/app/build.gradle', {
  'versionCode 1': `targetSdk = rootProject.ext.targetSdkVersion\n        versionCode ${APP_BUILD}`,
  'versionName "1.0"': `versionName "${APP_VERSION}"`,
  "implementation project(':capacitor-android')": `implementation "androidx.activity:activity:\${rootProject.ext.androidxActivityVersion}"\n    implementation project(':capacitor-android')`,
});
await replace('android/app/src/main/AndroidManifest.xml', { 'android:configChanges="': 'android:configChanges="fontScale|' }); // see MainActivity

// iPhones
const app = 'ios/App/App';
await lay('native/ios', 'ios');
await drawForIphones(`${app}/Assets.xcassets`);
await replace('ios/App/App.xcodeproj/project.pbxproj', {
  'IPHONEOS_DEPLOYMENT_TARGET = 16.0;': 'IPHONEOS_DEPLOYMENT_TARGET = 16.4;', // older web views don't understand the app
  'CURRENT_PROJECT_VERSION = 1;': `CURRENT_PROJECT_VERSION = ${APP_BUILD};`,
  'MARKETING_VERSION = 1.0;': `MARKETING_VERSION = ${APP_VERSION};`,
  'CODE_SIGN_STYLE = Automatic;': `CODE_SIGN_STYLE = Automatic;\n\t\t\t\tCODE_SIGN_ENTITLEMENTS = App/App.entitlements;\n\t\t\t\tDEVELOPMENT_TEAM = "${APPLE_TEAM}";`,
  'developmentRegion = en;': 'developmentRegion = it;',
  'knownRegions = (': 'knownRegions = (\n\t\t\t\tit,\n\t\t\t\tfr,\n\t\t\t\tde,',
});
await replace(`${app}/AppDelegate.swift`, { 'return true': 'FirstTap.expect()\n        return true' });
await addToXcode('Notifications.swift', { like: 'SceneDelegate.swift', type: 'sourcecode.swift', id: 'A1' });
await addToXcode('PrivacyInfo.xcprivacy', { like: 'config.xml', type: 'text.xml', id: 'A2' });
await addToXcode('InfoPlist.xcstrings', { like: 'config.xml', type: 'text.json.xcstrings', id: 'A3' });

// The reasons that an iPhone gives when it asks the user for a permission: in Italian in the property list, and in all languages in a catalogue
const reasons = Object.entries(JSON.parse(await readFile('native/reasons.json', 'utf8')));
const list = parse(await readFile(`${app}/Info.plist`, 'utf8'));
const strings = {};
for (const [key, texts] of reasons) {
  list[key] = texts.it;
  strings[key] = { localizations: Object.fromEntries(Object.entries(texts).map(([language, value]) => [language, { stringUnit: { state: 'translated', value } }])) };
}
await writeFile(`${app}/Info.plist`, build(list));
await writeFile(`${app}/InfoPlist.xcstrings`, JSON.stringify({ sourceLanguage: 'it', strings, version: '1.0' }, null, 2));
