// Sends files to the server, and changes or deletes those that it has.
import { Failure } from '#base/failure.ts';
import { asCode, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { sendForm } from '#core/server/forms.ts';
import type { Sql } from '#database/database.ts';
import { cacheFolder, type Folder } from '#device/files.ts';
import type { PickedAttachment } from './picked.ts';

/** A file with what the server shows of it. */
export interface Upload {
  readonly company: number;
  readonly content: BlobPart;
  readonly mimeType: string | null;
  readonly name: string;
  readonly description?: string | null;
  /** The `id_tipo_allegato`. */
  readonly type: number;
}

/** A file that could not be sent. */
export interface FailedUpload { readonly name: string; readonly folder: Folder; readonly path: string; readonly error: string }

/** Stores or sends files that were just picked, one after the other. Returns those with which this has failed. */
export async function failing(files: readonly PickedAttachment[], work: (file: PickedAttachment) => Promise<unknown>): Promise<FailedUpload[]> {
  const failed: FailedUpload[] = [];
  for (const file of files) await work(file).catch(({ message }: Error) => failed.push({ name: file.nome, folder: cacheFolder, path: file.path, error: message }));
  return failed;
}

type Ids = Readonly<Record<string, number>>;

/** Sends a file. The answer is "OK", or for a new attachment of a document a JSON list; any other text is the reason why the server refuses it. */
export const all_uploadAllegatoGenerico = (db: Sql, path: string, ids: Ids, { company, content, mimeType, name, description, type }: Upload): Promise<string> =>
  sendForm(db, `res/mobile/${path}`, {
    aziende: company, file: new Blob([content], { type: mimeType ?? '' }), fields: { filename: name, desc: description || name, area_allegato: type, ...ids },
  });

/** Sends an attachment of a case, or of one of its steps. */
export const all_caricaAllegatoPratica = (db: Sql, owner: { id_pratica_t: number } | { id_pratica_r: number }, file: Upload): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'PraticheApp/uploadAllegatoPratiche', { ...owner }, file);

/** Replaces an attachment of a case. */
export const all_sostituisciAllegatoPratica = (db: Sql, id_pratica_t: number, id_allegato: number, file: Upload): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'PraticheApp/uploadAllegatoPratiche', { id_allegato, id_pratica_t }, file);

/** Sends a signed form of a case. */
export const all_caricaModuloFirmato = (db: Sql, id_pratica_t: number, file: Upload): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'Impianti/uploadModuloFirmato', { id_pratica_t }, file);

/** Sends an attachment of an event. */
export const all_caricaAllegatoEvento = (db: Sql, id_evento: number, file: Upload): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'Planning/uploadAllegatoEvento', { id_evento }, file);

/** Replaces an attachment of an event. */
export const all_sostituisciAllegatoEvento = (db: Sql, id_evento: number, id_allegato: number, file: Upload): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'Planning/uploadAllegatoEvento', { id_allegato, id_evento }, file);

/** Sends a signed PDF of a document, which is given by its id on the server. */
export const all_caricaAllegatoFirmatoDocumento = (db: Sql, id_testa: number, file: Upload): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'DocumentiApp/uploadDocumentoFirmato', { id_testa }, file);

/** Sends an attachment of a document, or replaces one. */
export const all_caricaAllegatoDocumento = (db: Sql, id_testa: number, file: Upload, id_allegato?: number | null): Promise<string> =>
  all_uploadAllegatoGenerico(db, 'DocumentiApp/uploadAllegatoDocumento', { ...id_allegato && { id_allegato }, id_testa }, file);

/** Where the attachments of each subsystem are changed and deleted. */
const places = { cases: 'PraticheApp', events: 'Planning', documents: 'DocumentiApp' };
export type Owner = keyof typeof places;

const answer = recordOf({ risultato: listOf(recordOf({ status: needed(asCode), msg: asText })) });

/** Deletes an attachment on the server. */
export const all_eliminaAllegatoGenerico = (db: Sql, owner: Owner, company: number, id_allegato: number): Promise<void> =>
  ask('DELAL', callServer(db, `res/mobile/${places[owner]}/eliminaAllegato`, { aziende: company, id_allegato }, 'del_all', answer));

/** Changes the name and the description of an attachment on the server. */
export const all_modificaAllegatoGenerico = (db: Sql, owner: Owner, company: number, change: { id_allegato: number; nome: string; descrizione: string }): Promise<void> =>
  ask('MODAL', callServer(db, `res/mobile/${places[owner]}/modificaAllegato`, { aziende: company, ...change }, 'mod_all', answer));

async function ask(tag: string, reply: Promise<Read<typeof answer>>): Promise<void> {
  const failure = (details: string): Failure => new Failure(`${text('mob.G_ErroreSconosciuto')} (${tag} ${details})`);
  const { risultato: [first] = [] } = await reply.catch((error: Error) => { throw failure(`0 - ${error.message}`); });
  if (!first) throw failure('1');
  if (first.status !== 'OK') throw first.msg ? new Failure(first.msg) : failure('2');
}
