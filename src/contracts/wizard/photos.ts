// The photos of the parties' identity documents. Each name begins with the party and a number: "INT_1_ROSSI_MARIA.jpg".
import { ottimizzaImg } from '#attachments/picture.ts';
import { safeName } from '#base/safe-name.ts';
import { openCamera } from '#device/camera.ts';
import { dataFolder } from '#device/files.ts';
import { unmasked } from '#ui/mask.ts';
import { partyIn, photosOf, type Role } from '../rules/parties.ts';
import { photoFolder, photoNames } from '../saved/folders.ts';
import { change, draft } from './draft.ts';

const pathOf = (name: string): string => `${photoFolder(draft.value.id_app!)}/${name}`;

/** Counts the photos again. */
const caricaImmagini = async (): Promise<void> => change({ photos: await photoNames(draft.value.id_app!) });

/** Takes a photo of a party's identity document. */
export async function takePhoto(role: Role): Promise<void> {
  const photo = await unmasked(openCamera);
  if (!photo) return;
  const numbers = photosOf(draft.value, role).map((name) => Number(name.split('_')[1]));
  const name = safeName(partyIn(draft.value, role)!.rag_soc_ric ?? '').replaceAll(' ', '_');
  await dataFolder.write(pathOf(`${role}_${Math.max(0, ...numbers) + 1}_${name}.jpg`), await ottimizzaImg(photo)); // a contract is sent with several of them
  await caricaImmagini();
}

/** Deletes photos. */
export async function removePhotos(names: readonly string[]): Promise<void> {
  if (names.length === 0) return;
  for (const name of names) await dataFolder.remove(pathOf(name));
  await caricaImmagini();
}

/** The address of a photo for an `<img>`. */
export const photoAddress = (name: string): Promise<string> => dataFolder.url(pathOf(name));
