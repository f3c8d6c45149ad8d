// Asks the server for its list of documents, and for single ones.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { asCode, asId, listOf, recordOf, type Read } from '#base/reading.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { documentRecord, type DocumentRecord } from './storage/record.ts';

/** A changed document, by its server id or by its ERP id. A minus before the id means that it was deleted. */
const listedRecord = recordOf({ ics: asId, ier: asId, cdo: asCode });
export type Listed = Read<typeof listedRecord>;

export interface Wanted {
  readonly company: number;
  /** Only what has changed since this time. */
  readonly since?: number | undefined;
  /** Only the documents of a customer or prospect. */
  readonly subject?: SubjectKey;
  /** Only those of a case. */
  readonly idCase?: number;
}

/** The list of documents that the server has. For a customer or prospect the call leaves out the code of the app. */
export const documentsListed = (db: Sql, { company, since, subject, idCase }: Wanted): Promise<readonly Listed[]> => listFromServer(db, 'res/mobile/RestMobile/getDocs', {
  aziende: `${company}|${since ?? 0}`, idprope: 'S', ...idCase && { id_pratica_t: idCase },
  ...subject && { appco: undefined, idAnag: subject.id, tpAnag: subject.tipo },
}, 'redoc', listOf(listedRecord, 'ics', 'ier'));

/** A document by its id on the server ("ic:900") or in the ERP ("ie:E9:true"; "false" leaves the rows out). It is undefined if the server doesn't have it. */
export async function documentFromServer(db: Sql, company: number, idadd: string, more: object = {}): Promise<DocumentRecord | undefined> {
  const records = await listFromServer(db, 'res/mobile/RestMobile/getDocs', { aziende: String(company), ...more, idadd }, 'redoc', listOf(documentRecord));
  const found = records.find(({ id_mrv, id_doc_erp }) => id_mrv || id_doc_erp);
  return found && { ...found, id_ditta: company };
}

interface One {
  readonly company: number;
  /** The id of the ERP, maybe as a case has it, or that of the server. */
  readonly id: { readonly erp: string; readonly idCase?: number | undefined } | { readonly mrv: number };
}

/** Reads a document with its rows from the server. */
export async function idO_caricaDocumentoOnline(db: Sql, { company, id }: One): Promise<DocumentRecord> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const document = await step('DOC_ONLINE', (async () => {
    const idadd = 'mrv' in id ? `ic:${id.mrv}` : `ie:${id.idCase && await ownId(db, company, id.idCase, id.erp) || id.erp}:true`;
    return documentFromServer(db, company, idadd, { idprope: 'N', dati_completi: 'S' });
  })());
  if (!document) throw new Failure(text('mob.G_NessunDatoRicevuto'));
  return document;
}

/** The id that a document of a case has in the ERP. A case has it as a number: "0012" is 12 there. The server's list of its documents has it as it is. */
export async function ownId(db: Sql, company: number, idCase: number, id: string): Promise<string | undefined> {
  if (Number.isNaN(Number(id))) return id;
  return (await documentsListed(db, { company, idCase })).find(({ ier }) => Number(ier) === Number(id))?.ier;
}
