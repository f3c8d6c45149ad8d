// Files that the back office asks the user for.
import { Failure, worded } from '#base/failure.ts';
import { asCode, asNumber, asText, listOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { sendForm } from '#core/server/forms.ts';
import { wordedUnlessRefused } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { cacheFolder } from '#device/files.ts';
import type { PickedAttachment } from './picked.ts';

const request = recordOf({
  id_richieste_allegati_app: needed(asNumber),
  whenlog: asNumber,
  /** What to attach. */
  info_allegato: asText,
  tipo_allegato: needed(recordOf({
    id_tipo_allegato: orElse(asNumber, 0), // the answer to a request doesn't need it
    estensioni: asText,
    /** In bytes. */
    dim_max: asNumber,
    /** In kilobytes. */
    dimensione_max: asNumber,
    ottimizza_img: asCode,
  })),
});
export type AttachmentRequest = Read<typeof request>;

/** The first request that the user has not answered yet. */
export const all_getRichiesteAllegati = async (db: Sql, company: number): Promise<AttachmentRequest | undefined> => (await openRequests(db, company))[0];

/** Whether a request still waits for a file. After a lost answer the server may have it already. */
export const isOpen = async (db: Sql, company: number, id: number): Promise<boolean> =>
  (await openRequests(db, company)).some(({ id_richieste_allegati_app }) => id_richieste_allegati_app === id);

async function openRequests(db: Sql, company: number): Promise<readonly AttachmentRequest[]> {
  const { risultato = [] } = await callServer(db, 'res/mobile/Allegati/getRichiesteAllegati', { aziende: company }, 'allegati', recordOf({ risultato: listOf(request, 'id_richieste_allegati_app') }))
    .catch(wordedUnlessRefused((reason) => `${text('mob.G_ImpossibileCaricareDati')} (CAAL 0 - ${reason})`));
  return risultato;
}

/** Answers a request with a file. The form is sent twice, first without the file, so that the server can refuse it before a long upload. */
export async function all_caricaAllegatoRichiesto(db: Sql, company: number, id_richieste_allegati_app: number, { path, nome, descrizione, mime_type }: PickedAttachment): Promise<void> {
  const content = await cacheFolder.file(path);
  const form = { aziende: company, fields: { filename: nome, descrizione: descrizione || nome, id_richieste_allegati_app } };
  for (const file of [{}, { file: new Blob([content], { type: mime_type }) }]) {
    const answer = await sendForm(db, 'res/mobile/Allegati/caricaAllegatoRichiesto', { ...form, ...file })
      .catch(worded((reason) => `${text('mob.G_ImpossibileCaricareAllegato')} - ${reason}`));
    if (answer !== 'OK') throw new Failure(answer);
  }
}
