// Makes the row of work that the user fills in.
import type { PricedArticle } from '#articles/priced-article.ts';
import { step } from '#base/failure.ts';
import { setting } from '#core/company/company.ts';
import { addsVatToWork } from '#core/company/modules.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { vatCodesOf } from '#documents/configuration.ts';
import { byId, idO_adattaIdIvaPerTipo, vatChoices } from '#documents/rules/vat.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { isStored, type ListedWork } from './list.ts';
import type { WorkPlace } from './place.ts';
import { depotWith, isGestioneDeposito, noDepot, usualDepot, type Depot } from './rules/depots.ts';
import { entriesOf } from './rules/entries.ts';
import type { RowType } from './rules/row-types.ts';
import { durationOf, fitted, minutesPerUnit, onDay, type WorkArticle, type WorkRow } from './rules/work-row.ts';

/** A row for an article that was just chosen. */
export const idImp_creaRicambioImp = (db: Sql, place: WorkPlace, type: RowType, article: PricedArticle): Promise<WorkRow> =>
  setArticolo(db, place, emptyRow(place, type), article);

/** Opens a row of a list. One of the agreement that was not used yet becomes a new row. */
export async function rowFrom(db: Sql, place: WorkPlace, listed: ListedWork, article: WorkArticle): Promise<WorkRow> {
  if (isStored(listed)) {
    const isComplete = listed.cod_deposito || listed.sn_doc_generato === 'S';
    return { ...listed, tipo_rigo: listed.tipo_rigo ?? 'R', article, begun: entriesOf(listed), ...(!isComplete && depotFor(noDepot, article, place)) };
  }
  const { tipo_rigo, des_art_sost, um, qta, importo, p1, p2, p3, p4, p5, p6, id_rigo_erp, cod_deposito } = listed;
  const empty = emptyRow(place, tipo_rigo);
  const agreed = { ...article, id_soggetto_std: null, id_listino_std: null }; // its price is from no list, whose prices may include VAT
  return {
    ...empty, ...(cod_deposito ? depotWith(cod_deposito, place.settings) : depotFor(empty, article, place)),
    article, des_art_sost, um, qta, importo, p1, p2, p3, p4, p5, p6, rif_id_doc_r: id_rigo_erp,
    id_iva: await vatOf(db, place, agreed, { now: listed.id_iva, wanted: listed.id_iva }),
  };
}

const emptyRow = ({ head, node }: WorkPlace, tipo_rigo: RowType): WorkRow => ({
  id_pratica_art_app: null, id_pratica_art: null, id_pratica_t: head.id_pratica_t, id_pratica_imp_r: node, tipo_rigo, article: null, data_operazione: onDay(Date.now()),
  id_pratica_imp_ope: null, um: '', qta: 0, importo: null, p1: null, p2: null, p3: null, p4: null, p5: null, p6: null, tot_costo_standard: null, costo_unitario: null,
  des_art_sost: null, ora_inizio: null, ora_fine: null, sn_garanzia: 'N', ...noDepot, id_iva: null,
  id_utente: Number(setting('id_utente')) || null, note_pub: null, note: null, info_1: null, rif_id_doc_r: null, sn_doc_generato: 'N',
});

/** Gives a row another article, with its price. If the price comes from the agreement, so do its text and its VAT. */
export async function setArticolo(db: Sql, place: WorkPlace, row: WorkRow, article: PricedArticle): Promise<WorkRow> {
  const [agreed] = await db.select<Pick<DocumentiRRow, 'des_artsos' | 'id_iva'>>(sql`
    SELECT des_artsos, id_iva FROM documenti_r WHERE id_testa_app = ${place.agreement?.id_app ?? null} AND id_rigo_erp = ${article.id_rigo_erp_prezzi ?? null}`);
  const vat = Number(agreed?.id_iva) || null;
  return fitted({
    ...row, article, des_art_sost: agreed?.des_artsos ?? null, ...depotFor(row, article, place),
    qta: Number(article.qta ?? 0), um: article.cod_um || article.um_v || '', importo: article.prezzo,
    p1: article.sco1, p2: article.sco2, p3: article.sco3, p4: article.sco4, p5: article.sco5, p6: article.sco6, rif_id_doc_r: article.id_rigo_erp_prezzi ?? null,
    id_iva: await vatOf(db, place, article, { now: vat ?? row.id_iva, wanted: vat ?? (Number(place.party.terms.sogivid) || null) }),
  }, place.settings, durationOf(row, minutesPerUnit(row, place.settings) ?? 0)); // without the break, which the times don't show
}

/** The usual depot, unless another one is chosen. Labour and travel have none. */
function depotFor({ cod_deposito, des_deposito }: Depot, article: WorkArticle, { settings }: WorkPlace): Depot {
  if (!isGestioneDeposito({ article }, settings)) return noDepot;
  return cod_deposito ? { cod_deposito, des_deposito } : usualDepot(settings);
}

/** The choices for the VAT of a row. */
export async function vatOptions(company: number): Promise<Options> {
  const codes = await vatCodesOf(company);
  return vatChoices(byId(addsVatToWork() ? codes.filter(({ tpi }) => tpi === '0') : codes));
}

interface Vat {
  /** What the row has. */
  readonly now: number | null;
  /** What counts more than the VAT of the article. */
  readonly wanted: number | null;
}

/** The VAT of a row: that of the customer or of the article, in the form that the price list has. Some companies have another one for cases, or leave it to the server. */
async function vatOf(db: Sql, { head, party, settings }: WorkPlace, article: WorkArticle, { now, wanted }: Vat): Promise<number | null> {
  if (settings.DOIVA && settings.ARIVA) return party.subject.id_iva_pra_man || now;
  const codes = byId(await vatCodesOf(head.id_ditta!));
  const id = wanted ?? Object.values(codes).find((code) => code!.cdi === article.cod_iva)?.idi;
  return id ? Number(idO_adattaIdIvaPerTipo(codes, String(id), await isVatIncluded(db, head.id_ditta!, article))) : null;
}

/** "S" if the price list of an article includes VAT. */
async function isVatIncluded(db: Sql, company: number, { id_soggetto_std, id_listino_std = null }: WorkArticle): Promise<string | null> {
  const list = id_soggetto_std
    ? sql`(SELECT id_listino FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto = ${id_soggetto_std} AND progressivo = 0 LIMIT 1)`
    : sql`${id_listino_std}`;
  const [found] = await step('IVA RIC', db.select<{ sn_iva: string }>(sql`SELECT sn_iva FROM listini WHERE id_ditta = ${company} AND id_listino = ${list} LIMIT 1`));
  return found?.sn_iva ?? null;
}
