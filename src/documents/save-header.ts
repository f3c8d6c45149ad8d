// Stores the header of a document that the user has written or changed.
import { differing } from '#base/changes.ts';
import { percent, type Discount } from '#base/discounts.ts';
import { takeNumber, type Counter } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { EnteredColumn } from './entered-column.ts';
import type { DocumentHeader } from './header.ts';
import { counterFor } from './numbering.ts';
import { followDelivery } from './rows/follow.ts';
import { NO_VAT } from './rules/vat.ts';
import { groups, isPriced } from './storage/content.ts';
import { changeOrders } from './storage/merge.ts';
import { removeNotes } from './storage/notes.ts';
import { subjectOf } from './surroundings.ts';
import { idO_AggiornaTestaDoc } from './totals.ts';

/**
 * Stores a header with its totals, and returns it as it is now. A new document gets its id and its number; rows follow its delivery date if the user wants it.
 * One that hasn't changed since it was `opened` need not be sent again.
 */
export async function saveHeader(db: Sql, header: DocumentHeader, opened?: DocumentHeader): Promise<DocumentHeader> {
  const changes = await changesIn(db, header, opened);
  if (Object.keys(changes).length === 0) return header;
  const counter = header.id_app ? undefined : await counterFor(db, header, header.id_ese_stag!);
  const saved = await db.transaction(async (db) => {
    const stored = counter ? await addDocument(db, header, counter) : header;
    const id = stored.id_app!;
    const totals = await changeOrders(db, [id], async (db) => {
      await update(db, 'documenti', { ...changes, id_mob_mod: Number(deviceNumber.value) }, sql`id_app = ${id}`);
      if (header.aggiornaDtConsRighe) await followDelivery(db, stored);
      return header.aggiornaDtConsRighe || isPriced(changes) ? idO_AggiornaTestaDoc(db, id) : {};
    });
    return { ...stored, ...totals };
  });
  return { ...saved, modificato_sn: 'S', tentato_invio: 'N', nuovoDoc: false, aggiornaDtConsRighe: false };
}

/** What differs from the header as it was opened, or as it is stored. Half of the address that is stored may have come from the office. */
async function changesIn(db: Sql, header: DocumentHeader, opened?: DocumentHeader): Promise<Partial<DocumentiRow>> {
  const now = columnsOf(header);
  const [stored] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${header.id_app}`);
  if (!stored) return now;
  return { ...differing(now, opened ? columnsOf(opened) : stored, groups), ...header.aggiornaDtConsRighe && { dt_cons: now.dt_cons } };
}

/** Takes the number of a new document in the same transaction that stores it, so that the next one can't get the same. */
async function addDocument(db: Sql, header: DocumentHeader, counter: Counter): Promise<DocumentHeader> {
  const { id_ditta, cod_doc, id_ese_stag, id_pratica_t, ragSoggetto, dt_ord } = header;
  const nr_doc_web = await takeNumber(db, counter, header.nr_doc_web ?? 0);
  const { tipo, id } = subjectOf(header);
  const subject = tipo === 'S' ? { id_sogg: String(id), id_prosp: null } : { id_sogg: null, id_prosp: Number(id) };
  const id_app = await insertOne(db, 'documenti', {
    ...subject, id_ditta, id_doc_erp: '', cod_doc, nr_doc_web, id_ese_stag, dt_ord, id_mob_crea: Number(deviceNumber.value), modificato_sn: 'S',
    tp_firma: header.TPFIR, cod_div: header.cod_div, spe_tra: header.spe_tra, spe_inc: header.spe_inc, tot_spe: header.tot_spe, id_rif_sogg: header.id_rif_sogg, note: 'N',
  });
  await removeNotes(id_app); // a copy that was never completed had the same id, and may have left its notes
  if (id_pratica_t) {
    await insert(db, 'pratiche_doc', [{ id_pratica_t, id_doc_app: id_app, cod_doc, nr_doc: String(nr_doc_web), rag_soc_sog: ragSoggetto, data_doc: dt_ord }]);
  }
  return { ...header, ...subject, id_app, nr_doc_web };
}

const discount = (typed: Discount): Amount | null => (typed ? percent(typed) : null);

const columnsOf = (header: DocumentHeader): Pick<DocumentiRow, EnteredColumn> => ({
  id_dest: header.id_dest ?? '', dest_rs1: header.dest_rs1, dest_rs2: header.dest_rs2, dest_ind: header.dest_ind, dest_loc: header.dest_loc,
  dt_cons: header.dt_cons, cod_pag: header.cod_pag, des_pag: header.des_pag, id_iva: header.id_iva === NO_VAT ? null : header.id_iva,
  p_sco1: discount(header.p_sco1), p_sco2: discount(header.p_sco2), p_sco3: discount(header.p_sco3),
  stato: header.stato, suff: header.suff, rif_sogg: header.rif_sogg, cod_dep: header.cod_dep,
});
