// Has the server make a sales document from work on a case.
import { Failure, step } from '#base/failure.ts';
import { asCode, asId, asNumber, listOf, needed, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { idImp_caricaImpiantoPratica } from '../load.ts';
import { linkWork } from '../tree/store.ts';
import { workOf, type StoredWork } from '../work/list.ts';
import { inDocuments } from '../work/rules/in-documents.ts';
import { makeDocument } from '../work/unanswered.ts';
import { idImp_inviaPraticheArt, inTurn } from '../work/upload.ts';

/** The head of the new document. */
export interface NewDocument {
  readonly tipo_doc: string;
  readonly data_generazione: number;
  /** The id of its season. */
  readonly id_esercizio: string | number;
  readonly cod_pagamento: string;
  /** "-1" for none. */
  readonly id_destinatario: number | '-1';
  /** What the user has typed for the number, the suffix and the state, if the type of the document has them. */
  readonly nr_doc_web?: string;
  readonly suffisso?: string;
  readonly cod_stato?: string;
}

const generated = recordOf({
  id_pratica_doc: needed(asNumber),
  cod_doc: asCode,
  nr_doc: asId,
  /** The server's ids of the rows in it. */
  ids_pra_doc: needed(listOf(asNumber)),
});

/** Makes a document from rows of work, given by their ids on the device. If some are in a document already, the user is told, and none is made. */
export async function idImp_generaDocumentoRicambi(db: Sql, head: CaseListRow, rows: readonly number[], document: NewDocument): Promise<void> {
  const work = await leavable(() => bringIntoLine(db, head, rows), text('mob.Imp_InvioArticoliNonSync'));
  const billed = work.filter(({ sn_doc_generato }) => sn_doc_generato === 'S');
  if (billed.length > 0) {
    await tell(inDocuments(billed));
    return;
  }
  const array_ricambi = work.map(({ id_pratica_art }) => id_pratica_art!);
  const [company, id] = [head.id_ditta!, head.id_pratica_t];
  const empty = Object.fromEntries(unused.map((field) => [field, null]));
  await inTurn(() => makeDocument(db, { company, id, cod_doc: document.tipo_doc, rows: array_ricambi }, async () => { // a change that is sent meanwhile would get past the document
    const { risultato } = await step('GENDOCRIC', callServer(db, 'res/mobile/Impianti/generaDocRicambi', {
      aziende: company, id_pratica_t: id, ...empty, ...document, array_ricambi,
    }, 'doc_ricambi', recordOf({ risultato: needed(listOf(generated, 'id_pratica_doc')) })), 'mob.G_ImpossibileInviareDati');
    if (risultato.length === 0) throw new Failure(`${text('mob.G_ImpossibileInviareDati')} (GENDOCRIC)`);
    await db.transaction(async (db) => {
      await linkWork(db, risultato.flatMap(({ ids_pra_doc, id_pratica_doc, cod_doc, nr_doc }) =>
        ids_pra_doc.map((id_pratica_art) => ({ id_pratica_art, pratiche_doc: [{ id_pratica_doc, cod_doc, nr_doc_web: nr_doc }] }))));
      await db.run(sql`UPDATE pratiche_art SET sn_doc_generato = 'S' WHERE id_pratica_art IN ${oneOf(risultato.flatMap(({ ids_pra_doc }) => ids_pra_doc))}`);
    });
  }));
}

/** Fields of the call that are for other apps. */
const unused = [
  'id_pratica_imp_r', 'nr_colli', 'peso_netto', 'peso_lordo', 'cod_aspetto_beni', 'cod_spedizione', 'data_trasporto', 'cod_causale', 'cod_porto', 'cubaggio',
  'id_vettore_1', 'id_vettore_2', 'id_vettore_3',
];

/** Sends the rows that the server doesn't know as they are now, and then asks which of them are in a document already. */
async function bringIntoLine(db: Sql, head: CaseListRow, rows: readonly number[]): Promise<StoredWork[]> {
  const failed = text('mob.G_ImpossibileInviareDati');
  const refused = await idImp_inviaPraticheArt(db, head.id_ditta!, sql`id_pratica_art_app IN ${oneOf(rows)}`).catch((error: Error) => [error.message]);
  if (refused.length > 0) throw new Failure(`${failed} (${refused.join('<br>')})`);
  const { notice } = await idImp_caricaImpiantoPratica(db, head);
  if (notice) throw new Failure(`${failed} (${notice})`);
  const known = await workOf(db, head, sql`id_pratica_art_app IN ${oneOf(rows)} AND id_pratica_art IS NOT NULL AND sn_modificato = 'N'`);
  if (known.length < rows.length) throw new Failure(`${failed} (RECORD_NOT_FOUND)`);
  return known;
}
