// A document as the server sends it, and the rows that store it.
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { big, rounded, type Amount } from '#base/amount.ts';
import { groupedBy } from '#base/grouped.ts';
import { asAmount, asCode, asId, asNumber, asText, listOf, needed, onlyFilled, recordOf, type Read, type Reader } from '#base/reading.ts';
import type { Sql } from '#database/database.ts';
import type { NewRow } from '#database/insert.ts';
import type { DocumentiRRow, DocumentiRTgRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentType } from '../configuration.ts';
import type { EnteredColumn } from '../entered-column.ts';
import { noteRecord } from '../note.ts';

/** The columns that are stored as they were sent. Without a value, and with 0, they are NULL. */
const headerColumns = {
  id_sogg: asId, id_prosp: asNumber, id_ditta: asNumber, cod_doc: asCode, nr_doc_web: asNumber, nr_doc_erp: asNumber, suff: asCode, dt_ord: asNumber, dt_cons: asNumber,
  id_ese_stag: asId, ese_doc_erp: asCode, cod_pag: asCode, des_pag: asText, id_iva: asId, p_sco1: asAmount, p_sco2: asAmount, p_sco3: asAmount,
  id_dest: asId, dest_rs1: asText, dest_rs2: asText, dest_ind: asText, dest_loc: asText, rif_sogg: asText, id_rif_sogg: asId, email_sogg: asText,
  spe_tra: asAmount, spe_inc: asAmount, tot_spe: asAmount, id_mob_crea: asNumber, whenlog: asNumber, st_eva: asCode, cod_dep: asCode, cod_stato: asCode,
} satisfies { readonly [column: string]: Reader<unknown> } & Record<Exclude<EnteredColumn, 'stato'>, Reader<unknown>>;

const rowColumns = {
  id_rigo_mrv: asNumber, id_rigo_erp: asNumber, id_articolo: asId, cod_art: asCode, id_colore: asId, cod_um: asCode, qta: asAmount, cod_um2: asId,
  p1: asAmount, p2: asAmount, p3: asAmount, p4: asAmount, p5: asAmount, p6: asAmount, note: asText, des_artsos: asText, id_iva: asId, dt_consegna: asNumber,
  cod_conf: asId, qta_base: asAmount, id_dep: asId, cod_dep: asCode, id_dep_coll: asId, cod_dep_coll: asCode, st_eva: asCode, tp_movimento: asCode, tp_prezzo: asCode,
};

const sizeColumns = { id_r_tg_mrv: asNumber, id_taglia: needed(asCode), qta: asAmount, unitario: asAmount };

const rowRecord = recordOf({
  ...rowColumns, qta2: asAmount, unitario: asAmount, tipo_r: asCode,
  qt2: asAmount, imp_ne: asAmount, descr_art: asText, cod_colore: asCode, des_colore: asText, // only in a document that was asked for with all its data
  taglie: listOf(recordOf(sizeColumns), 'id_r_tg_mrv', 'id_taglia'),
});
export type RowRecord = Read<typeof rowRecord>;

/** The rows of a document. Each is of an article or has a text; of any other nothing could be read. */
const asRows: Reader<readonly RowRecord[]> = (sent, odd) =>
  listOf(rowRecord, 'id_rigo_mrv', 'id_rigo_erp')(sent, odd)?.filter(({ id_articolo, cod_art, descr_art, des_artsos, note }) => id_articolo ?? cod_art ?? descr_art ?? des_artsos ?? note);

/** A total of the ERP can be a text with a comma: "1012,50". */
const asTotal: Reader<Amount> = (sent, odd) => asAmount(typeof sent === 'string' ? sent.replace(',', '.') : sent, odd);

export const documentRecord = recordOf({
  ...headerColumns, id_mrv: asNumber, id_doc_erp: asId, dt_cons2: asNumber, stato: asCode, cod_div: asCode, tot_imp: asTotal, tot_iva: asTotal,
  righe: asRows, righe_note: listOf(noteRecord, 'tipo', 'descr'),
});
export type DocumentRecord = Read<typeof documentRecord>;

const zero = rounded(big(0));

/** The row of a document. */
export const headerOf = (record: DocumentRecord, type: DocumentType | undefined) => ({
  ...onlyFilled(record, headerColumns),
  id_mrv: record.id_mrv || null,
  id_doc_erp: record.id_doc_erp ?? '',
  dt_cons_2: record.dt_cons2 || null,
  stato: type?.prv === 'N' ? 'C' : record.stato ?? null,
  cod_div: record.cod_div ?? 'EU',
  tot_imp: record.tot_imp ?? zero,
  tot_iva: record.tot_iva ?? zero,
  note: record.righe_note?.length ? 'S' : 'N',
  tp_firma: type?.tpfir ?? 'L',
  modificato_sn: 'N',
  tentato_invio: 'N',
} satisfies NewRow<'documenti'>);
export type Header = ReturnType<typeof headerOf>;

export const rowOf = (record: RowRecord, document: number, id_testa_mrv: number | null): NewRow<'documenti_r'> => ({
  ...onlyFilled(record, rowColumns), id_testa_app: document, id_testa_mrv, qt2: record.qta2 || record.qt2 || null, unitario: record.unitario ?? zero, tipo_r: record.tipo_r ?? 'A',
  id_colore: record.id_colore ?? (record.taglie?.length ? NO_COLOUR : null), // as the app itself stores a row with sizes
});

/** A row of a document with its sizes. */
export type Row = NewRow<'documenti_r'> & { readonly taglie: readonly NewRow<'documenti_r_tg'>[] };

/** The rows of the server's copy of a document. */
export const rowsThere = ({ righe = [] }: DocumentRecord, id_testa_mrv: number | null): Row[] =>
  righe.map((row) => ({ ...rowOf(row, 0, id_testa_mrv), taglie: row.taglie?.map((size) => onlyFilled(size, sizeColumns)) ?? [] }));

/** The stored rows of a document. */
export async function rowsWithSizes(db: Sql, document: number) {
  const rows = await db.select<DocumentiRRow>(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${document} ORDER BY id_rigo_app`);
  const sizes = await db.select<DocumentiRTgRow>(sql`
    SELECT * FROM documenti_r_tg WHERE id_rigo_app IN (SELECT id_rigo_app FROM documenti_r WHERE id_testa_app = ${document}) ORDER BY id_r_tg_app`);
  const ofRow = groupedBy(sizes, ({ id_rigo_app }) => id_rigo_app);
  return rows.map((row) => ({ ...row, taglie: ofRow.get(row.id_rigo_app) ?? [] }));
}
