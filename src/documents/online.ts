// Asks the server for single documents.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { listOf } from '#base/reading.ts';
import { listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { documentRecord, type DocumentRecord } from './storage/record.ts';

/** A document by its id on the server ("ic:900") or in the ERP ("ie:E9:true"; "false" leaves the rows out). It is undefined if the server doesn't have it. */
export async function documentFromServer(db: Sql, company: number, idadd: string, more: object = {}): Promise<DocumentRecord | undefined> {
  const records = await listFromServer(db, 'res/mobile/RestMobile/getDocs', { aziende: company, ...more, idadd }, 'redoc', listOf(documentRecord));
  const found = records.find(({ id_mrv, id_doc_erp }) => id_mrv || id_doc_erp);
  return found && { ...found, id_ditta: company };
}

interface Wanted {
  readonly company: number;
  /** The id of the ERP, or that of the server. */
  readonly id: { readonly erp: string } | { readonly mrv: number };
}

/** Reads a document with its rows from the server. */
export async function idO_caricaDocumentoOnline(db: Sql, { company, id }: Wanted): Promise<DocumentRecord> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const idadd = 'erp' in id ? `ie:${id.erp}:true` : `ic:${id.mrv}`;
  const document = await step('DOC_ONLINE', documentFromServer(db, company, idadd, { idprope: 'N', dati_completi: 'S' }));
  if (!document) throw new Failure(text('mob.G_NessunDatoRicevuto'));
  return document;
}
