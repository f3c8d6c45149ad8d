// Attachments that are only on the server: those of cases, events and articles.
import { Failure } from '#base/failure.ts';
import { recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer, type Payload } from '#core/server/calls.ts';
import { wordedUnlessRefused } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { cacheFolder } from '#device/files.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { masked } from '#ui/mask.ts';
import { hasArrived } from './arrived.ts';
import type { AttachmentListEntry, AttachmentOwner } from './owner.ts';
import type { PickedAttachment } from './picked.ts';
import { attachmentList } from './rules/listed.ts';
import {
  all_caricaAllegatoEvento, all_caricaAllegatoPratica, all_eliminaAllegatoGenerico, all_modificaAllegatoGenerico, all_sostituisciAllegatoEvento, all_sostituisciAllegatoPratica,
  failing, type FailedUpload, type Owner, type Upload,
} from './upload.ts';

interface Thing { readonly company: number; readonly id: number }

/** The attachments of a case. */
export const attachmentsOfCase = (db: Sql, { company, id }: Thing): AttachmentOwner => onServer(db, 'cases', {
  area: 'PRA_T', company, list: () => listed(db, 'PraticheApp/getAllegatiByIdPratica', { aziende: company, id_pra: id }, 'all_pra'),
  upload: (file) => all_caricaAllegatoPratica(db, { id_pratica_t: id }, file),
  replace: (file, attachment) => all_sostituisciAllegatoPratica(db, id, attachment, file),
});

/** The attachments of an event. */
export const attachmentsOfEvent = (db: Sql, { company, id }: Thing): AttachmentOwner => onServer(db, 'events', {
  area: 'EVENTO', company, list: () => listed(db, 'Planning/getAllegatiByIdEvento', { aziende: company, id_evento: id }, 'all_eve'),
  upload: (file) => all_caricaAllegatoEvento(db, id, file),
  replace: (file, attachment) => all_sostituisciAllegatoEvento(db, id, attachment, file),
});

/** The attachments of an article. They can only be read. */
export const attachmentsOfArticle = (db: Sql, { company, id }: Thing): AttachmentOwner =>
  ({ area: 'ARTICOLO', company, list: () => listed(db, 'Articoli/getAllegatiByIdArticolo', { aziende: company, id_art: id }, 'all_art') });

async function listed(db: Sql, path: string, payload: Payload, root: string): Promise<readonly AttachmentListEntry[]> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const { risultato = [] } = await callServer(db, `res/mobile/${path}`, payload, root, recordOf({ risultato: attachmentList }))
    .catch(wordedUnlessRefused((reason) => `${text('mob.G_ImpossibileCaricareDati')} (${reason})`));
  return risultato;
}

interface Calls extends Pick<AttachmentOwner, 'area' | 'company' | 'list'> {
  upload(file: Upload): Promise<string>;
  replace(file: Upload, attachment: number): Promise<string>;
}

const onServer = (db: Sql, owner: Owner, { area, company, list, upload, replace }: Calls): AttachmentOwner => ({
  area,
  company,
  list,
  add: (files, again) => uploadAll(files, company, async (file) => (again && await hasArrived(file, list) ? 'OK' : upload(file))),
  describe: ({ id_allegato, name }, descrizione) => all_modificaAllegatoGenerico(db, owner, company, { id_allegato: id_allegato!, nome: name, descrizione }),
  replace: ({ id_allegato, tipo_tp }, file) =>
    uploadAll([{ ...file, id_tipo_allegato: tipo_tp ?? file.id_tipo_allegato }], company, (file) => replace(file, id_allegato!)), // it keeps its type
  remove: ({ id_allegato }) => all_eliminaAllegatoGenerico(db, owner, company, id_allegato!),
});

const uploadOf = async ({ path, nome, descrizione, mime_type, id_tipo_allegato }: PickedAttachment, company: number): Promise<Upload> =>
  ({ company, content: await cacheFolder.file(path), mimeType: mime_type, name: nome, description: descrizione, type: id_tipo_allegato });

/** Sends files, and returns those that the server did not take. */
const uploadAll = (files: readonly PickedAttachment[], company: number, upload: (file: Upload) => Promise<string>): Promise<FailedUpload[]> => failing(files, async (file) => {
  const answer = await masked(`${text('mob.All_CaricamentoAllegati')} (${files.indexOf(file) + 1}/${files.length})`, async () => upload(await uploadOf(file, company)))
    .catch((error: Error) => error.message);
  if (answer !== 'OK') throw new Failure(`${text('mob.G_ImpossibileCaricareAllegato')} - ${answer}`);
});
