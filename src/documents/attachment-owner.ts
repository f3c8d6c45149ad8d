// What the user can do with the attachments of a document. Those that the server doesn't have yet are changed on the device.
import type { AttachmentListEntry, AttachmentOwner } from '#attachments/owner.ts';
import type { PickedAttachment } from '#attachments/picked.ts';
import { all_modificaAllegatoGenerico, failing, type FailedUpload } from '#attachments/upload.ts';
import { Failure } from '#base/failure.ts';
import { userName } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { cacheFolder } from '#device/files.ts';
import { all_eliminaAllegatoDocumento, idO_getAllegatiDocumento, idO_inserisciAllegatoDocumento, idO_uploadAllegatoDocumento, storedAttachments, type DocumentAttachment, type NewAttachment } from './attachments.ts';
import type { DocumentHeader } from './header.ts';

interface DocumentEntry extends AttachmentListEntry { readonly id_documento_all_app: number }

export function attachmentsOfDocument(db: Sql, { id_app, id_ditta: company, cod_doc }: DocumentHeader): AttachmentOwner<DocumentEntry> {
  const document = id_app!;
  /** Stores files, and sends them if the server has the document. Those for which the device has no room can be stored again. */
  async function store(files: readonly PickedAttachment[], replaced?: number): Promise<FailedUpload[]> {
    const failed = await failing(files, async (file) => idO_inserisciAllegatoDocumento(db, document, [{ ...await withContent(file), ...replaced && { id_documento_all_app: replaced } }]));
    return failed.length === files.length ? failed : [...failed, ...await idO_uploadAllegatoDocumento(db, document, replaced)];
  }
  return {
    area: 'DOCUM',
    codDoc: cod_doc,
    company,
    known: async () => (await storedAttachments(db, document)).map(entryOf),
    list: async () => (await idO_getAllegatiDocumento(db, document)).map(entryOf),
    add: (files) => store(files),
    send: async (entry, description) => {
      await storeDescription(db, entry, description);
      const [failed] = await idO_uploadAllegatoDocumento(db, document, entry.id_documento_all_app);
      if (failed) throw new Failure(failed.error);
    },
    describe: (entry, description) => all_modificaAllegatoDocumento(db, company, entry, description),
    replace: ({ id_documento_all_app }, file) => store([file], id_documento_all_app),
    remove: ({ id_documento_all_app }) => all_eliminaAllegatoDocumento(db, document, id_documento_all_app),
  };
}

const entryOf = ({ id_documento_all_app, id_tipo_allegato, desc_tp, id_allegato, nome_file, descrizione, dimensione, whenlog, mime_type, path, inviato }: DocumentAttachment): DocumentEntry => ({
  id_documento_all_app, tipo_tp: id_tipo_allegato, desc_tp, id_allegato, name: nome_file ?? '', desc: descrizione, dim_kb: dimensione ? String(dimensione) : null, dt_ini: whenlog,
  ute_ins: userName(), mime_type, path: path ?? '', offline: inviato !== 'S',
});

const withContent = async ({ path, ...file }: PickedAttachment): Promise<NewAttachment> => ({ ...file, content: await cacheFolder.file(path) });

const storeDescription = (db: Sql, { id_documento_all_app }: DocumentEntry, descrizione: string): Promise<unknown> =>
  update(db, 'documenti_all', { descrizione }, sql`id_documento_all_app = ${id_documento_all_app}`);

/** Changes the description of an attachment. */
async function all_modificaAllegatoDocumento(db: Sql, company: number, entry: DocumentEntry, description: string): Promise<void> {
  if (entry.offline) await storeDescription(db, entry, description);
  else await all_modificaAllegatoGenerico(db, 'documents', company, { id_allegato: entry.id_allegato!, nome: entry.name, descrizione: description });
}
