// Makes the native projects anew, in android/ and ios/: Capacitor's template, with what lies here in android/ and ios/ laid over it.
import { execSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { DOMParser, XMLSerializer } from '@xmldom/xmldom';
import { build, parse } from 'plist';
import sharp from 'sharp';

process.chdir(`${import.meta.dirname}/..`);
const { APP_VERSION = '1.0', APP_BUILD = '1', APPLE_TEAM = '' } = process.env;
const resources = 'android/app/src/main/res';
const app = 'ios/App/App';

const read = (file) => readFile(file, 'utf8');
const run = (command) => execSync(command, { stdio: 'inherit' });

/** Lays our files over those of the template. What both have is merged if it is XML or a property list; otherwise ours replaces it. */
async function lay(ours, theirs) {
  await mkdir(theirs, { recursive: true });
  for (const entry of await readdir(ours, { withFileTypes: true })) {
    const [from, to] = [`${ours}/${entry.name}`, `${theirs}/${entry.name}`];
    const merged = existsSync(to) && { '.xml': mergedXml, '.plist': mergedList }[extname(to)];
    if (entry.isDirectory()) await lay(from, to);
    else if (merged) await writeFile(to, merged(await read(to), await read(from)));
    else await copyFile(from, to);
  }
}

const mergedList = (theirs, ours) => build(Object.assign(parse(theirs), parse(ours)));

function mergedXml(theirs, ours) {
  const [document, addition] = [theirs, ours].map((text) => new DOMParser().parseFromString(text, 'text/xml'));
  merge(document.documentElement, addition.documentElement);
  return new XMLSerializer().serializeToString(document);
}

/** Adds the attributes and the content of our element to the template's one. The same goes for the elements in it that both have. */
function merge(theirs, ours) {
  const nameOf = (node) => [node.tagName, node.getAttribute('name'), node.getAttribute('android:name')].join();
  for (const { name, value } of ours.attributes) theirs.setAttribute(name, value);
  if (ours.childNodes.length && !ours.children.length) theirs.textContent = '';
  for (const node of [...ours.childNodes]) {
    const same = node.tagName && [...theirs.children].find((other) => nameOf(other) === nameOf(node));
    if (same) merge(same, node);
    else theirs.appendChild(theirs.ownerDocument.importNode(node, true));
  }
}

/** Replaces text in a file of the template. When it is no longer there, this file has to follow the template. */
async function replace(file, texts) {
  let content = await read(file);
  for (const [old, text] of Object.entries(texts)) {
    if (!content.includes(old)) throw new Error(`${file} has no "${old}"`);
    content = content.replaceAll(old, () => text);
  }
  await writeFile(file, content);
}

/** Adds a file to the Xcode project wherever it has another one that is treated alike. */
async function addToXcode(name, { like, type, id }) {
  const project = 'ios/App/App.xcodeproj/project.pbxproj';
  const added = (line) => line.replaceAll(like, name).replace(/lastKnownFileType = [\w.]+/, `lastKnownFileType = ${type}`).replaceAll(/\b([0-9A-F]{22})[0-9A-F]{2}\b/g, `$1${id}`);
  const lines = (await read(project)).split('\n');
  await writeFile(project, lines.flatMap((line) => (line.includes(`/* ${like} `) ? [line, added(line)] : line)).join('\n'));
}

/** The reasons that an iPhone gives when it asks the user for a permission, in his language. */
async function giveReasons() {
  const reasons = Object.entries(JSON.parse(await read('native/reasons.json')));
  const strings = reasons.map(([key, texts]) => [key, {
    localizations: Object.fromEntries(Object.entries(texts).map(([language, value]) => [language, { stringUnit: { state: 'translated', value } }])),
  }]);
  await writeFile(`${app}/InfoPlist.xcstrings`, JSON.stringify({ sourceLanguage: 'it', strings: Object.fromEntries(strings), version: '1.0' }, null, 2));
  const list = `${app}/Info.plist`;
  await writeFile(list, build(Object.assign(parse(await read(list)), Object.fromEntries(reasons.map(([key, { it }]) => [key, it])))));
}

/** Draws the icon in all forms: as lines for Android, and as pictures for iPhones. */
async function drawIcon() {
  const icon = await readFile('native/icon.svg');
  const lines = [...icon.toString().matchAll(/<path d="(.+?)" stroke="(.+?)" stroke-width="(.+?)"/g)].map(([, path, colour, width]) =>
    `    <path android:pathData="${path}" android:strokeColor="${colour}" android:strokeWidth="${width}" android:strokeLineCap="round" />\n`);
  await writeFile(`${resources}/drawable/mark.xml`, `<vector xmlns:android="http://schemas.android.com/apk/res/android"
    android:width="24dp" android:height="24dp" android:viewportWidth="24" android:viewportHeight="24">\n${lines.join('')}</vector>\n`);

  const background = /fill="(#\w+)"/.exec(icon)[1];
  const draw = (size) => sharp(icon, { density: 3 * size }).resize(size).flatten({ background });
  const margin = (2732 - 640) / 2;
  await replacePictures('AppIcon.appiconset', draw(1024));
  await replacePictures('Splash.imageset', draw(640).extend({ top: margin, bottom: margin, left: margin, right: margin, background }));
}

async function replacePictures(set, picture) {
  const folder = `${app}/Assets.xcassets/${set}`;
  for (const name of await readdir(folder)) if (name.endsWith('.png')) await picture.clone().toFile(`${folder}/${name}`);
}

run('npm run build');
for (const system of ['android', 'ios']) {
  await rm(system, { recursive: true, force: true });
  run(`cap add ${system}`);
}
for (const folder of await readdir(resources)) if (/^(drawable|mipmap)/.test(folder)) await rm(`${resources}/${folder}`, { recursive: true }); // the template's icon
for (const system of ['android', 'ios']) await lay(`native/${system}`, system);

await replace('android/variables.gradle', { 'targetSdkVersion = 37': 'targetSdkVersion = 36' }); // from 37 on, a server in the user's own network needs a permission
await replace('android/app/build.gradle', { 'versionCode 1': `versionCode ${APP_BUILD}`, 'versionName "1.0"': `versionName "${APP_VERSION}"` });
await replace('android/app/src/main/AndroidManifest.xml', { 'android:configChanges="': 'android:configChanges="fontScale|' });
await replace('ios/App/App.xcodeproj/project.pbxproj', {
  'CURRENT_PROJECT_VERSION = 1;': `CURRENT_PROJECT_VERSION = ${APP_BUILD};`,
  'MARKETING_VERSION = 1.0;': `MARKETING_VERSION = ${APP_VERSION};`,
  'CODE_SIGN_STYLE = Automatic;': `CODE_SIGN_ENTITLEMENTS = App/App.entitlements;\n\t\t\t\tCODE_SIGN_STYLE = Automatic;\n\t\t\t\tDEVELOPMENT_TEAM = "${APPLE_TEAM}";`,
  'developmentRegion = en;': 'developmentRegion = it;',
  'knownRegions = (': 'knownRegions = (\n\t\t\t\tit,\n\t\t\t\tfr,\n\t\t\t\tde,',
});
await addToXcode('Notifications.swift', { like: 'SceneDelegate.swift', type: 'sourcecode.swift', id: 'A1' });
await addToXcode('PrivacyInfo.xcprivacy', { like: 'config.xml', type: 'text.xml', id: 'A2' });
await addToXcode('InfoPlist.xcstrings', { like: 'config.xml', type: 'text.json.xcstrings', id: 'A3' });
await giveReasons();
await drawIcon();
