// Says whether PDFs were signed in another app.
import { Failure } from '#base/failure.ts';
import { documentsFolder, type FileError } from '#device/files.ts';
import { getOsType } from '#device/identity.ts';
import { checkAnnotazioni, checkFirme, type SignatureCount } from '#device/pdf.ts';

/** The beginning of the names of files that say something about the PDFs in their folder. */
const ASIDE = 'timestamp_';
export const isAside = (name: string): boolean => name.startsWith(ASIDE);
/** The path of such a file, for the path of a PDF. */
export const asideOf = (path: string): string => path.replace(/[^/]+$/, (name) => ASIDE + name);

/** What a PDF was like when it was made. */
interface EditStamp { readonly last_edit: number; readonly size: number }

/** Notes how large the PDFs of a folder are, or one of them. Some apps write a PDF anew when it is signed, and leave no other trace. */
export async function all_creaFileTimestamp(folder: string, only?: string): Promise<void> {
  for (const { name, changed, size } of (await documentsFolder.list(folder)).filter(({ name }) => !isAside(name) && name === (only ?? name))) {
    const stamp: EditStamp = { last_edit: changed, size };
    await documentsFolder.write(asideOf(`${folder}/${name}`), JSON.stringify(stamp));
  }
}

/** Whether a PDF has another size than when it was made. It fails if its size was not noted. */
async function isResized(path: string): Promise<boolean> {
  const stamp = JSON.parse(await documentsFolder.readText(asideOf(path))) as EditStamp | null;
  return stamp !== null && stamp.size !== (await documentsFolder.file(path)).size;
}

/**
 * Whether each PDF was signed or edited in another app. Its size decides, because a print of the server can have notes and signatures from the beginning.
 * Older versions noted no sizes on Android, so there the PDF itself is read. Elsewhere nothing can be said about any of the PDFs if one size is missing.
 */
export async function all_checkAnnotazioni(paths: readonly string[]): Promise<Record<string, boolean>> {
  const each = paths.map(async (path) => [path, await isResized(path).catch(async (error: FileError) => {
    if (getOsType() !== 'Android') throw new Failure(`0 - ${error.code ?? error.message}`, { cause: error });
    return (await checkAnnotazioni([path]))[path]!;
  })] as const);
  return Object.fromEntries(await Promise.all(each));
}

/** How many signatures each PDF has, and how many are missing. A PDF without fields for them needs one, which any edit counts as. */
export async function all_checkFirmaGrafometrica(paths: readonly string[]): Promise<Record<string, SignatureCount>> {
  const [fields, edited] = await Promise.all([checkFirme(paths), all_checkAnnotazioni(paths)]);
  const withoutFields = (path: string): SignatureCount => (edited[path] ? { firmati: 1, non_firmati: 0 } : { firmati: 0, non_firmati: 1 });
  return Object.fromEntries(paths.map((path) => [path, fields[path]!.firmati + fields[path]!.non_firmati ? fields[path]! : withoutFields(path)]));
}
