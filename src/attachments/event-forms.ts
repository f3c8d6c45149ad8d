// The forms that were filled in for an event. They are signed on the device.
import { Failure, worded } from '#base/failure.ts';
import { asText, listOf, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { wordedUnlessRefused } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { replaceFiles, savedIn, type SavedFile, type SignedFileEntry } from './save-files.ts';
import { all_checkAnnotazioni } from './signature/edits.ts';
import { typeRecords, typeRows } from './types.ts';

interface Forms {
  readonly files: readonly SavedFile[];
  /** The types of attachments that the signed forms can be sent as. */
  readonly types: readonly AllegatoTipoRow[];
}

/** Another company can have an event with the same id. Older versions didn't distinguish them: the forms that they have left may be signed, and stay where they are. */
async function folderOf(company: number, event: number): Promise<string> {
  const former = `Veprado/${event}`;
  return (await savedIn(former)).length > 0 ? former : `Veprado/${company}_${event}`;
}

/** The forms of an event. Those that are on the device may be signed, and are replaced only if the user wants them `anew`. */
export async function all_scaricaModuli(db: Sql, company: number, event: number, anew = false): Promise<Forms> {
  const failed = (reason: string): string => `${text('mob.Plan_impScaricareAllegati')} (${reason})`;
  const { risultato = [], aree = [] } = await callServer(
    db, 'res/mobile/Impianti/getFileImpianti', { aziende: company, id_eve: event }, 'imp_file', recordOf({ risultato: listOf(asText), aree: typeRecords })).catch(wordedUnlessRefused((reason) => failed(`0 - ${reason}`)));
  if (risultato.length === 0) throw new Failure(`${text('mob.Plan_NessunModuloCompilato')} (3)`);
  const folder = await folderOf(company, event);
  const known = await savedIn(folder);
  return { files: known.length > 0 && !anew ? known : await replaceFiles(risultato, folder).catch(worded(failed)), types: typeRows('PRA_T', aree) };
}

/** The forms of an event that are on the device. One that was edited in another app counts as signed, and one of an older version does not. */
export async function formsOf(company: number, event: number): Promise<SignedFileEntry[]> {
  const files = await savedIn(await folderOf(company, event));
  const edited: Record<string, boolean> = await all_checkAnnotazioni(files.map(({ path }) => path)).catch(() => ({}));
  return files.map((file) => ({ ...file, firmato: edited[file.path] ?? false }));
}
