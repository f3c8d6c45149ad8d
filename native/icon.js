// Draws the app's icon in all forms: as lines for Android, and as pictures for iPhones.
import { readdir, readFile, writeFile } from 'node:fs/promises';
import sharp from 'sharp';

const icon = await readFile(new URL('icon.svg', import.meta.url), 'utf8');
const background = /fill="(#\w+)"/.exec(icon)[1];

/** The mark without its ground. Android puts it into the launcher, the start picture and notifications. */
export async function drawForAndroid(file) {
  const lines = [...icon.matchAll(/<path d="(.+?)" stroke="(.+?)" stroke-width="(.+?)"/g)].map(([, path, colour, width]) =>
    `    <path android:pathData="${path}" android:strokeColor="${colour}" android:strokeWidth="${width}" android:strokeLineCap="round" />`);
  await writeFile(file, `<vector xmlns:android="http://schemas.android.com/apk/res/android"
    android:width="24dp" android:height="24dp" android:viewportWidth="24" android:viewportHeight="24">
${lines.join('\n')}
</vector>
`);
}

/** The icon and the start picture, in place of the template's. */
export async function drawForIphones(assets) {
  const draw = (size) => sharp(Buffer.from(icon), { density: 3 * size }).resize(size).flatten({ background });
  const margin = (2732 - 640) / 2;
  const pictures = { AppIcon: draw(1024), Splash: draw(640).extend({ top: margin, bottom: margin, left: margin, right: margin, background }) };
  for (const file of await readdir(assets, { recursive: true })) {
    const [, name] = /^(\w+)\..*\.png$/.exec(file) ?? [];
    if (name) await pictures[name].clone().toFile(`${assets}/${file}`);
  }
}
