import { dataFolder } from '#device/files.ts';

export default [];

/** Images of articles lose the vertical bars in their names, which not every device allows. */
export async function after(): Promise<void> {
  for (const kind of ['ImgArticoli', 'ImgColori', 'ImgClsArt']) {
    for (const { name, folder } of await dataFolder.list(`Articoli/${kind}`)) if (folder) await rename(`Articoli/${kind}/${name}`);
  }
}

async function rename(path: string): Promise<void> {
  for (const { name, folder } of await dataFolder.list(path)) {
    if (!name.includes('|')) continue;
    if (folder) await rename(`${path}/${name}`);
    await dataFolder.move(`${path}/${name}`, `${path}/${name.replaceAll('|', '_')}`).catch(console.error); // the next image is tried all the same
  }
}
