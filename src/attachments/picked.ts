// Lets the user take photos or choose files that he wants to attach.
import { longMoment } from '#base/dates.ts';
import { Failure, worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { largestFile } from '#core/server/forms.ts';
import type { Sql } from '#database/database.ts';
import { openCamera } from '#device/camera.ts';
import { mime_type_json, mimeTypeOf } from '#device/file-types.ts';
import { cacheFolder, FileError } from '#device/files.ts';
import { getOsType } from '#device/identity.ts';
import { pickFiles } from '#device/pick-file.ts';
import { choose, onlyOrChosen } from '#ui/dialogs.ts';
import { unmasked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { isHeic, ottimizzaImg } from './picture.ts';
import { all_getEstensioneFile, all_isImmagine } from './rules/file-kinds.ts';
import { extensionsOf, limitOf, shortened, split, takesPhotos, type AttachmentType } from './rules/limits.ts';
import { all_getTipiAllPerArea, type AttachmentArea } from './types.ts';

/** A file that the user has chosen. */
export interface PickedAttachment {
  readonly id_tipo_allegato: number;
  /** Its copy in `cacheFolder`. The user's own file is never changed or deleted. */
  readonly path: string;
  readonly nome: string;
  readonly mime_type: string;
  readonly descrizione: string;
  /** Why the file can't be attached. The user sees such a file, but it is not returned. */
  readonly error?: string;
}

interface Types {
  readonly area: AttachmentArea;
  /** The company whose types of the area they can have. */
  readonly company: number;
  /** The code of the document that the files are for. */
  readonly codDoc?: string | undefined;
  /** The id of the type that the files have. Without it the user chooses a type. */
  readonly type?: number | undefined;
}

interface Ways {
  /** The description to begin with, instead of the name of the file. */
  readonly description?: string | null | undefined;
  /** How many pictures can be chosen at once. */
  readonly most?: number;
}

/** Lets the user take a photo or choose files, and describe them. The result is empty when he cancels. */
export async function all_selezionaAllegato(db: Sql, { area, company, codDoc, type, ...ways }: Types & Ways): Promise<PickedAttachment[]> {
  const chosen = await chooseType(db, { area, company, codDoc, type });
  return chosen ? pickOfType(chosen, ways) : [];
}

/** The same for files of a given type. */
export async function pickOfType(type: AttachmentType, { description, most = 1 }: Ways = {}): Promise<PickedAttachment[]> {
  const files = await unmasked(() => chooseFiles(type, most));
  const picked: PickedAttachment[] = [];
  for (const file of files) picked.push(await prepared(file, type, description)); // one after the other, because large pictures fill the memory
  return picked.length > 0 ? await open('allegatoDescrPanel', { files: picked, limit: limitOf(type) }) ?? [] : [];
}

async function chooseType(db: Sql, { area, company, codDoc = '', type: wanted }: Types): Promise<AttachmentType | undefined> {
  const types = await all_getTipiAllPerArea(db, area, { company, codDoc, onlyUploadable: true })
    .catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')}<br>(${reason})`));
  if (types.length === 0) throw new Failure(text('mob.G_NoTipiAllegati'));
  return types.find(({ id_tipo_allegato }) => id_tipo_allegato === wanted) ?? onlyOrChosen(text('mob.Pra_TipoAll'), types, ({ descrizione }) => descrizione);
}

/** Where files come from. The numbers tell the support which one has failed. */
const sources = {
  camera: [4, takePhoto], gallery: [6, async (_, most) => pickFiles('image/*', most > 1)], files: [0, browse],
} as const satisfies Record<string, readonly [number, (type: AttachmentType, most: number) => Promise<File[]>]>;

async function chooseFiles(type: AttachmentType, most: number): Promise<File[]> {
  const all = { camera: text('mob.G_ScattaFoto'), gallery: text('mob.G_Galleria'), files: text('mob.G_Sfoglia') };
  const isTapped = navigator.userActivation.isActive; // without a tap a browser does not let the user choose files
  const title = type.descrizione || text('mob.Pra_NuovoAllegato');
  const from = takesPhotos(type) ? await choose(title, all) : isTapped ? 'files' : await choose(title, { files: all.files });
  if (!from) return [];
  const [tag, run] = sources[from];
  const files = await run(type, most).catch((error: Error) => {
    throw error instanceof Failure ? error : new Failure(`${text('mob.Doc_erroreCaricaAllegato')} (${tag} - Errore: ${error.message})`, { cause: error });
  });
  if (files.length > most) throw new Failure(`${text('mob.G_MaxFoto')}: ${most}`);
  return files;
}

/** A photo is named after the moment at which it is taken: "25-12-2026 08.05.jpg". */
async function takePhoto(): Promise<File[]> {
  const photo = await openCamera();
  const taken = longMoment(Date.now()).replaceAll('/', '-').replace(':', '.');
  return photo ? [new File([photo], taken + split(photo.name)[1])] : [];
}

async function browse(type: AttachmentType): Promise<File[]> {
  const allowed = extensionsOf(type);
  const known = allowed.filter((one) => one in mime_type_json).flatMap((one) => [mimeTypeOf(one), `.${one}`]); // Android doesn't know all extensions
  const files = await pickFiles(known.join());
  const plain = (extension: string): string => extension.toLowerCase().replace('jpeg', 'jpg');
  const isAllowed = ({ name }: File): boolean => getOsType() !== 'IOS' || allowed.length === 0 || allowed.map(plain).includes(plain(all_getEstensioneFile(name))); // elsewhere the device checks it
  if (!files.every(isAllowed)) throw new Failure(`${text('mob.G_AllegatoEstNonValida')} (${text('mob.G_EstensioniConsentite')} : ${type.estensioni})`);
  return files;
}

/** Copies a file under a name of its own, because two pictures may have the same name. */
export async function keepCopy(content: Blob, name: string): Promise<string> {
  const path = safeName(`${crypto.randomUUID()}${split(name)[1]}`);
  await cacheFolder.write(path, content);
  return path;
}

/** The extension for a file whose name has none, as many have that come from the net. */
const extensionOf = ({ type }: File): string => Object.keys(mime_type_json).findLast((one) => mime_type_json[one] === type) ?? 'jpg';

async function prepared(file: File, type: AttachmentType, description?: string | null): Promise<PickedAttachment> {
  const named = file.name.includes('.') ? file : new File([file], `${file.name}.${extensionOf(file)}`);
  const entry = (nome: string, rest: { path: string; error?: string }): PickedAttachment =>
    ({ id_tipo_allegato: type.id_tipo_allegato, nome, mime_type: mimeTypeOf(nome), descrizione: description || split(nome)[0], ...rest });
  try {
    const content = type.ottimizza_img === 'S' || isHeic(named.name) ? await ottimizzaImg(named) : named;
    const problem = content.size > 0 ? tooLarge(content, limitOf(type)) : { error: text('mob.G_ImpossibileAccedereAlFile') };
    const isUsable = !problem.error || all_isImmagine(all_getEstensioneFile(content.name)); // a picture can still be cropped
    return entry(shortened(content.name), { path: isUsable ? await keepCopy(content, content.name) : '', ...problem });
  } catch (error) {
    console.warn(error);
    return entry(shortened(named.name), { path: '', error: error instanceof FileError ? error.message : 'CONVERSION_ERROR' });
  }
}

/** The error of a file that is larger than its type or the device allows. */
export function tooLarge({ size }: Blob, limit: number): { error?: string } {
  const most = Math.min(limit, largestFile());
  return size > most * 1024 ? { error: `${text('mob.G_FileTroppoGrande')} (MAX : ${most}Kb)` } : {};
}
