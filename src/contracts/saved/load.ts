import { step } from '#base/failure.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { isBought, type ContractData, type PaymentPlanRow, type QuotaRow } from '../rules/contract.ts';
import { firstYear } from '../rules/delivery.ts';
import { withResidence } from '../rules/parties.ts';
import { asSigned, priced } from '../rules/price/pricing.ts';
import { DOCUMENTS } from '../rules/road.ts';
import { withMatrixValues, type Setup } from '../rules/setup.ts';
import type { ContrattiHlvRow, PagamentiPianoRow, VsgContrattiHlvRow } from '../schema/rows.ts';
import { formOf, photoNames } from './folders.ts';
import { sellerOf } from './seller.ts';
import { setupOf } from './setup.ts';

/** Reads a stored contract. Until its documents are made it is priced anew. A party that is not in the address book is missing. */
export const loadContract = (db: Sql, id: number): Promise<ContractData> => step('-1', (async () => {
  const [header] = await db.select<VsgContrattiHlvRow & Pick<ContrattiHlvRow, 'note_riepilogative'>>(sql`
    SELECT v.*, note_riepilogative FROM vsg_contratti_hlv v JOIN contratti_hlv USING (id_app) WHERE id_app = ${id}`);
  const { dt_ord, patto_riacq } = header!;
  const setup = await setupOf(db);
  const quotas = (await quotasOf(db, id)).map((row) => ({ ...row, ...hotelOf(row, setup), prezzo_originale: row.prezzo }));
  const contract = withResidence({
    ...withMatrixValues({ ...header!, tipo_vendita: header!.tipo_vendita === 'M' ? 'M' : 'C' }, setup), ...await sellerOf(db), step: header!.step || 1,
    patto_riacq: patto_riacq === 'S' ? 'T' : patto_riacq, // older versions had no partial pact
    righeAcq: quotas.filter(isBought).map((row) => ({ ...row, anno_prima_consegna: firstYear(row.data_inizio_per ?? 0, dt_ord) })),
    righeVen: quotas.filter((row) => !isBought(row)),
    righePag: await planOf(db, id),
    dati_intest: await partyOf(db, header!.tp_intest, header!.id_intest), dati_sogfat: await partyOf(db, header!.tp_sogfat, header!.id_sogfat),
    photos: await photoNames(id),
  });
  return contract.step! >= DOCUMENTS ? asSigned({ ...contract, cod_contratto: await formOf(contract) }) : priced(contract, setup);
})());

/** The quotas of a contract. What is printed about them stays when they leave the catalogue. What the company lists twice doesn't double a quota. */
const quotasOf = (db: Sql, id: number): Promise<QuotaRow[]> => db.select(sql`
  SELECT v.*, r.id_articolo, ifnull(v.posti_letto, r.posti_letto) AS posti_letto, ifnull(v.des_tipo_suite, r.des_tipo_suite) AS des_tipo_suite,
    ifnull(v.prezzo_alberghiero, r.prezzo_alberghiero) AS prezzo_alberghiero
  FROM vsg_contr_hlv_r v JOIN contratti_hlv_r r USING (id_rigo_app) WHERE v.id_testa_app = ${id} GROUP BY id_rigo_app ORDER BY id_rigo_app`);

/** The hotel of a quota. That of one that has left the catalogue is still in its code. */
function hotelOf({ cod_hotel, des_hotel, cod_art }: QuotaRow, { hotels }: Setup): Pick<QuotaRow, 'cod_hotel' | 'des_hotel'> {
  const hotel = hotels.find(({ cod }) => cod === cod_art?.split('.')[0]);
  return { cod_hotel: cod_hotel ?? hotel?.cod ?? null, des_hotel: des_hotel ?? hotel?.desc ?? null };
}

/** The payment plan with the down payments first, or null if there is none. */
async function planOf(db: Sql, id: number): Promise<PaymentPlanRow[] | null> {
  const rows = await db.select<PagamentiPianoRow>(sql`SELECT * FROM pagamenti_piano WHERE id_contr = ${id} ORDER BY sn_acconto DESC, data_importo, id_pag_piano`);
  return rows.length === 0 ? null : rows.map(({ data_importo, importo, cod_tipo_pag, sn_acconto }) =>
    ({ dscadmilli: data_importo!, iscad: importo!, cod_tp_pag: cod_tipo_pag, cod_tp_pag_orig: cod_tipo_pag, sn_acconto: sn_acconto === 'S' ? 'S' : 'N' }));
}

/** A customer or prospect as it is in the address book. */
export async function partyOf(db: Sql, kind: string | null, id: string | null): Promise<VsgAnasogRow | undefined> {
  if (!id) return undefined;
  const own = kind === 'S' ? sql`id_sogg = ${id}` : sql`id_qel = ${Number(id)}`;
  return (await db.select<VsgAnasogRow>(sql`SELECT * FROM vsg_anasog WHERE tipo = ${kind} AND id_az_mrv = ${getIdDitta()} AND ${own} ORDER BY id LIMIT 1`))[0];
}
