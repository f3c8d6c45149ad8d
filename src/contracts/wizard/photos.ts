// The photos of the parties' identity documents. Each name begins with the party and a number: "INT_1_ROSSI_MARIA.jpg".
import type { ReadonlySignal } from '@preact/signals-core';
import { ottimizzaImg } from '#attachments/picture.ts';
import { safeName } from '#base/safe-name.ts';
import { openCamera } from '#device/camera.ts';
import type { Sql } from '#database/database.ts';
import { dataFolder } from '#device/files.ts';
import { unmasked } from '#ui/mask.ts';
import { addressOf, renewAddress } from '#ui/picture-address.ts';
import { partyIn, photosOf, type Role } from '../rules/parties.ts';
import { photoFolder, photoNames } from '../saved/folders.ts';
import { change, draft } from './draft.ts';
import { saveDraft } from './save.ts';

const pathOf = (name: string): string => `${photoFolder(draft.value.id_app!)}/${name}`;

/** Takes a photo of a party's identity document. The contract is stored with it, so that it never belongs to another party. */
export async function takePhoto(db: Sql, role: Role): Promise<void> {
  const photo = await unmasked(openCamera);
  if (!photo) return;
  const { id_app, photos = [] } = draft.value;
  const numbers = photosOf({ photos: await photoNames(id_app!) }, role).map((name) => Number(name.split('_')[1]));
  const name = `${role}_${Math.max(0, ...numbers) + 1}_${safeName(partyIn(draft.value, role)!.rag_soc_ric ?? '').replaceAll(' ', '_')}.jpg`;
  await dataFolder.write(pathOf(name), await ottimizzaImg(photo)); // a contract is sent with several of them
  await renewAddress(pathOf(name)); // a deleted photo may have had this name
  change({ photos: [...photos, name] });
  await saveDraft(db);
}

/** Deletes a photo. */
export async function removePhoto(db: Sql, name: string): Promise<void> {
  change({ photos: draft.value.photos!.filter((other) => other !== name) });
  await saveDraft(db);
}

/** The address of a photo for an `<img>`. */
export const photoAddress = (name: string): ReadonlySignal<string> => addressOf(pathOf(name));
