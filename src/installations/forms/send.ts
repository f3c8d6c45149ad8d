// Sends the signed forms of an event.
import type { SignedFileEntry } from '#attachments/save-files.ts';
import { all_caricaModuloFirmato } from '#attachments/upload.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { documentsFolder } from '#device/files.ts';
import { chooseRecord, idS_mostraMessaggio } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';

interface To { readonly company: number; readonly id_pratica_t: number; readonly types: readonly AllegatoTipoRow[] }

/** Adds the forms to the attachments of a case, with the type that the user chooses. All of them must be signed. */
export async function sendForms(db: Sql, files: readonly SignedFileEntry[], { company, id_pratica_t, types }: To): Promise<void> {
  if (types.length === 0) throw new Failure(text('mob.G_NoTipoAllegatoAbil'));
  if (files.length === 0) throw new Failure(text('mob.Plan_NessunModuloCompilato'));
  if (files.some(({ firmato }) => !firmato)) throw new Failure(text('mob.G_ModNonFirmatiInvBloccato'));
  const type = await chooseRecord(text('mob.G_SelTipoAllegato'), types, ({ descrizione }) => descrizione);
  if (!type) return;
  for (const [i, { name, path }] of files.entries()) {
    const send = async (): Promise<string> => all_caricaModuloFirmato(
      db, id_pratica_t, { company, content: await documentsFolder.file(path), mimeType: 'application/pdf', name, type: type.id_tipo_allegato });
    const answer = await masked(`${text('mob.Load_InvioModuli')} (${i}/${files.length})`, send).catch((error: Error) => error.message);
    if (answer !== 'OK') throw new Failure(`${text('mob.G_CaricamentoFallito')} (${name} - ${answer})`);
  }
  await idS_mostraMessaggio(text('mob.G_CaricamentoCompletato'));
}
