// Documents whose rows are only on the server.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import type { DocumentRecord } from './storage/record.ts';

interface Wanted {
  readonly company: number;
  /** The id of the ERP, or that of the server. */
  readonly id: { readonly erp: string } | { readonly mrv: number };
}

/** Reads a document with its rows from the server. */
export async function idO_caricaDocumentoOnline(db: Sql, { company, id }: Wanted): Promise<DocumentRecord> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const idadd = 'erp' in id ? `ie:${id.erp}:true` : `ic:${id.mrv}`;
  const [document] = await step('DOC_ONLINE', listFromServer<DocumentRecord>(db, 'res/mobile/RestMobile/getDocs', {
    aziende: company, idprope: 'N', dati_completi: 'S', idadd,
  }, 'redoc'));
  if (!document) throw new Failure(text('mob.G_NessunDatoRicevuto'));
  return document;
}
