// Files that the back office asks the user for.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { sendFormOnce } from '#core/server/forms.ts';
import { wordedUnlessRefused } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { cacheFolder } from '#device/files.ts';
import type { PickedAttachment } from './picked.ts';
import type { AttachmentType } from './rules/limits.ts';

export interface AttachmentRequest {
  readonly id_richieste_allegati_app: number;
  readonly whenlog: number;
  /** What to attach. */
  readonly info_allegato: string;
  /** Its `dim_max` is in bytes. */
  readonly tipo_allegato: AttachmentType & { readonly dim_max: number | null };
}

/** The first request that the user has not answered yet. */
export async function all_getRichiesteAllegati(db: Sql, company: number): Promise<AttachmentRequest | undefined> {
  const { risultato = [] } = await callServer<{ risultato: readonly AttachmentRequest[] }>(db, 'res/mobile/Allegati/getRichiesteAllegati', { aziende: company }, 'allegati')
    .catch(wordedUnlessRefused((reason) => `${text('mob.G_ImpossibileCaricareDati')} (CAAL 0 - ${reason})`));
  return risultato[0];
}

/** Answers a request with a file. The form is sent twice, first without the file, so that the server can refuse it before a long upload. */
export async function all_caricaAllegatoRichiesto(company: number, id_richieste_allegati_app: number, { path, nome, descrizione, mime_type }: PickedAttachment): Promise<void> {
  const content = await cacheFolder.file(path);
  const form = { aziende: company, fields: { filename: nome, descrizione: descrizione || nome, id_richieste_allegati_app } };
  for (const file of [{}, { file: new Blob([content], { type: mime_type }) }]) {
    const answer = await sendFormOnce('res/mobile/Allegati/caricaAllegatoRichiesto', { ...form, ...file })
      .catch(worded((reason) => `${text('mob.G_ImpossibileCaricareAllegato')} - ${reason}`));
    if (answer !== 'OK') throw new Failure(answer);
  }
}
