import { dataFolder } from '#device/files.ts';

export default [];

/** Removes the vertical bars from the names of images, because some devices don't allow them. */
export async function after(): Promise<void> {
  for (const kind of ['ImgArticoli', 'ImgColori', 'ImgClsArt']) {
    for (const { name, folder } of await dataFolder.list(`Articoli/${kind}`)) if (folder) await rename(`Articoli/${kind}/${name}`);
  }
}

async function rename(path: string): Promise<void> {
  for (const { name, folder } of await dataFolder.list(path)) {
    if (!name.includes('|')) continue;
    if (folder) await rename(`${path}/${name}`);
    await dataFolder.move(`${path}/${name}`, `${path}/${name.replaceAll('|', '_')}`).catch(console.error); // the other images are renamed all the same
  }
}
