// Sends the signed forms of an event.
import { hasArrived } from '#attachments/arrived.ts';
import { attachmentsOfCase } from '#attachments/on-server.ts';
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
  const { list } = attachmentsOfCase(db, { company, id: id_pratica_t });
  for (const [i, { name, path }] of files.entries()) {
    const send = async (): Promise<string> => {
      const form = { company, content: await documentsFolder.file(path), mimeType: 'application/pdf', name, type: type.id_tipo_allegato };
      return await hasArrived(form, list) ? 'OK' : all_caricaModuloFirmato(db, id_pratica_t, form); // an earlier attempt may have broken off
    };
    const answer = await masked(`${text('mob.Load_InvioModuli')} (${i}/${files.length})`, send).catch((error: Error) => error.message);
    if (answer !== 'OK') throw new Failure(`${text('mob.G_CaricamentoFallito')} (${name} - ${answer})`);
  }
  await idS_mostraMessaggio(text('mob.G_CaricamentoCompletato'));
}
