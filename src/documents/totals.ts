// Changes an open document. Its totals are reckoned anew from all its rows, never adjusted.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { paymentTermsOf, vatCodesOf } from './configuration.ts';
import type { DocumentHeader, Order } from './header.ts';
import { totalsOf, type TotalledRow } from './rules/amounts.ts';
import { totalOf, vatIdOf } from './rules/document.ts';
import { paymentDiscounts } from './rules/payment.ts';
import { byId } from './rules/vat.ts';
import { changeOrders } from './storage/merge.ts';

type Totals = Pick<DocumentHeader, 'tot_imp' | 'tot_iva' | 'tot_doc'>;

/** Reckons the totals of a document from its rows and terms, and stores them in the transaction that changes it. */
export async function idO_AggiornaTestaDoc(db: Sql, id: number): Promise<Totals> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  const company = document!.id_ditta!;
  const rows = await step('UPDT 3', db.select<TotalledRow>(sql`
    SELECT unitario, p1, p2, p3, p4, p5, p6, qta, qt2, tp_prezzo, cod_um2, id_iva, tp_movimento FROM documenti_r WHERE id_testa_app = ${id}`));
  const codes = rows.length ? await step('UPDT 2', vatCodesOf(company)) : [];
  if (codes.length === 0 && rows.some(vatIdOf)) throw new Failure(text('mob.Doc_IvaNonValidaNonTrovata')); // the list is missing, and the total would be 0
  const totals = totalsOf(rows, { ...document!, ...paymentDiscounts(await paymentTermsOf(company, 'all'), document!.cod_pag) }, byId(codes));
  await step('UPDT 1', update(db, 'documenti', { ...totals, id_mob_mod: Number(deviceNumber.value) }, sql`id_app = ${id}`));
  return { ...totals, tot_doc: totalOf(totals) };
}

/** Finds the rows whose VAT code the company no longer has, with what names them. Totals that are reckoned here leave them out. */
export const rowsWithoutVat = async (db: Sql, { id_app, id_ditta }: Pick<DocumentHeader, 'id_app' | 'id_ditta'>) =>
  db.select<Pick<DocumentiRRow, 'id_rigo_app' | 'cod_art' | 'id_iva'>>(sql`
    SELECT id_rigo_app, id_iva,
      coalesce(nullif(cod_art, ''), (SELECT a.cod_art FROM articoli a WHERE a.id_articolo = r.id_articolo AND a.id_az_mrv = ${id_ditta}), des_artsos) AS cod_art
    FROM documenti_r r WHERE id_testa_app = ${id_app} AND trim(ifnull(id_iva, '')) NOT IN ${oneOf(['', '0', ...(await vatCodesOf(id_ditta)).map(({ idi }) => idi)])} ORDER BY id_rigo_app`);

/** Tells the user which articles these rows are for. The text is empty if there are none. */
export async function vatWarning(db: Sql, document: Pick<DocumentHeader, 'id_app' | 'id_ditta'>): Promise<string> {
  const codes = new Set((await rowsWithoutVat(db, document)).map(({ cod_art }) => cod_art));
  return codes.size ? `${text('mob.Doc_RowsWithoutVat')}: ${[...codes].join(', ')}` : '';
}

/**
 * Changes rows of a document: `await changeDocument(db, order, (db) => saveRow(db, draft))`. Either everything is stored, with the totals, or nothing. No row gets
 * a VAT code that the company doesn't have.
 */
export async function changeDocument<T>(db: Sql, order: Order, change: (db: Sql) => Promise<T>): Promise<T> {
  const [result, totals] = await changeOrders(db, [order.value.id_app!], async (db) => {
    const before = await rowsWithoutVat(db, order.value);
    const result = await change(db);
    const wrong = (await rowsWithoutVat(db, order.value)).find((row) => !before.some((old) => old.id_rigo_app === row.id_rigo_app && old.id_iva === row.id_iva));
    if (wrong) throw new Failure(`${text('mob.Doc_IvaNonValidaNonTrovata')} (${wrong.cod_art ?? ''} - ${wrong.id_iva})`);
    return [result, await idO_AggiornaTestaDoc(db, order.value.id_app!)] as const;
  });
  order.value = { ...order.value, ...totals, modificato_sn: 'S', tentato_invio: 'N' };
  return result;
}
