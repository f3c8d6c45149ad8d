// The search for quotas: those that can be bought, and those that a customer can trade in or have sold again.
import { holding } from '#base/typed-text.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { Source } from '#ui/source.ts';
import { idContHlv_jsonAnagrafiche } from '../download/people.ts';
import { ofCompany } from '../of-company.ts';
import { isBought, isDeeded, isMandate, type ContractData, type QuotaRow } from '../rules/contract.ts';
import { typedAmount } from '../rules/price/money.ts';
import type { QuotaFilter } from '../rules/quota-filter.ts';
import { ownerOf } from '../rules/quotas.ts';
import { DOCUMENTS } from '../rules/road.ts';
import type { PerHlvHolvalRow } from '../schema/rows.ts';
import { quotas, type Quota } from './quotas.ts';

/** Finds the quotas that can be bought: for the price list, or for a contract. */
export const quotasForSale = (db: Sql, filter: QuotaFilter, contract?: ContractData): Source<Quota> =>
  quotas(db, { suite: suiteOf(filter), entry: sql`q.disp_immob > 0 AND ${dated(filter)} AND ${priced(filter)} AND ${contract ? offeredFor(contract) : sql`TRUE`}` });

/** Finds the quotas that a customer can trade in or, for a mandate, have sold again. */
export const quotasOfCustomers = (db: Sql, filter: QuotaFilter, contract: ContractData): Source<Quota> => quotas(db, {
  suite: suiteOf(filter),
  entry: sql`q.prezzo_immob IS NOT NULL AND q.intestatario IS NOT NULL AND q.sn_ctr_ann IS NOT 'S'
    AND ${dated(filter)} AND ${ownedBy(filter.owner)} AND ${tradableFor(contract)} AND ${ofSameOwner(contract)} AND ${notAmong(contract.righeVen)}`,
});

/** Finds the quotas that a customer owns or holds. */
export const idContrHlv_quoteSoggetto = (db: Sql, customer: string | number): Source<Quota> => {
  const own = sql`${Number(customer)} IN (q.intestatario, q.proprietario)`;
  return quotas(db, { suite: sql`a.id_articolo IN (SELECT id_articolo FROM per_hlv_holval q WHERE ${own})`, entry: own });
};

function suiteOf({ hotel, building, type, beds, room, period }: QuotaFilter): Query {
  const company = getIdDitta();
  const having = (code: string, value: string): Query =>
    (value ? sql`a.id_articolo IN (SELECT id_oggetto FROM attributi WHERE id_az_mrv = ${company} AND area = 'art' AND cod_cls = ${code} AND codice = ${value})` : sql`TRUE`);
  // With a hotel a set of its suites is faster. Without one nearly every article belongs to the set, and the first page needs only a few of them.
  const ofHotel = hotel ? having('HOTEL', hotel) : sql`EXISTS (
    SELECT 1 FROM attributi WHERE id_oggetto = a.id_articolo AND id_az_mrv = ${company} AND area = 'art' AND cod_cls = 'HOTEL')`;
  const withBeds = beds === '' ? sql`TRUE` : sql`a.id_articolo IN (
    SELECT id_articolo FROM art_conv_um
    WHERE um_a = 'PL' AND moltiplicatore = ${Number(beds)} AND cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company}))`;
  const plain = (typed: string): string => typed.trim().replace(/[\\%_]/g, String.raw`\$&`);
  const [suite, week] = [plain(room), plain(period)];
  const code = suite || week ? sql`a.cod_art LIKE ${`%.${suite && `${suite}.`}${week || '%'}`} ESCAPE '\\'` : sql`TRUE`;
  return sql`${ofHotel} AND ${having('PROD', building)} AND ${having('TIPO', type)} AND ${withBeds} AND ${code}`;
}

/** The entry overlaps the wanted days. */
const dated = ({ from, to }: QuotaFilter): Query =>
  sql`${from === null ? sql`TRUE` : sql`q.data_fine_per >= ${from}`} AND ${to === null ? sql`TRUE` : sql`q.data_inizio_per <= ${to}`}`;

function priced({ lowest, highest }: QuotaFilter): Query {
  const [least, most] = [typedAmount(lowest), typedAmount(highest)];
  return sql`${least === undefined ? sql`TRUE` : sql`q.prezzo_immob >= ${least}`} AND ${most === undefined ? sql`TRUE` : sql`q.prezzo_immob <= ${most}`}`;
}

function ownedBy(name: string): Query {
  if (!name.trim()) return sql`TRUE`;
  const isWanted = holding(name);
  const ids = [...idContHlv_jsonAnagrafiche()].filter(([, known]) => isWanted(known)).map(([id]) => id);
  return sql`(q.proprietario IN ${oneOf(ids)} OR q.intestatario IN ${oneOf(ids)})`;
}

/** New quotas, or those that are sold again with or without a deed. */
function offeredFor({ tipo_doc, righeAcq }: ContractData): Query {
  const [plain, deeded] = [sql`ifnull(q.rivendita_normale, 0)`, sql`ifnull(q.rivendita_rogitata, 0)`]; // sold again without and with a deed
  const offered = tipo_doc === 'RR' ? sql`${deeded} > 0 AND ${plain} <= 0` : tipo_doc === 'RN' ? sql`${plain} > 0 AND ${deeded} <= 0` : sql`${plain} <= 0 AND ${deeded} <= 0`;
  return sql`${offered} AND ${notAmong(righeAcq)}`;
}

/** With or without a deed, as the contract wants it. A mandate needs a quota that is paid for, and a customer of the address book. */
function tradableFor(contract: ContractData): Query {
  const paid = isMandate(contract) ? sql`(q.sn_ctr_pagato = 'S' OR q.impon_pagato IS NULL)` : sql`TRUE`;
  const known = (customer: Query): Query => (isMandate(contract) ? sql`${customer} IN (SELECT id_sogg FROM anasog WHERE id_az_mrv = ${getIdDitta()} AND tipo = 'S')` : sql`TRUE`);
  const notForSale = sql`ifnull(q.disp_immob, 0) = 0`;
  if (isDeeded(contract)) return sql`${paid} AND q.rogitato = 1 AND (${notForSale} OR q.rivendita_rogitata >= 1) AND ${known(sql`q.proprietario`)}`;
  if (contract.rogitato_SN === 'RN') return sql`${paid} AND ifnull(q.rogitato, 0) = 0 AND (${notForSale} OR q.rivendita_normale >= 1) AND ${known(sql`q.intestatario`)}`;
  return paid;
}

/** A mandate is signed by one customer, so that all of its quotas are those of the first one's owner. */
function ofSameOwner(contract: ContractData): Query {
  const [first] = contract.righeVen;
  if (!isMandate(contract) || !first) return sql`TRUE`;
  return sql`${isDeeded(contract) ? sql`q.proprietario` : sql`q.intestatario`} IS ${ownerOf(first, contract)}`;
}

/** The entry is not in the contract yet. */
const notAmong = (rows: readonly QuotaRow[]): Query =>
  (rows.length === 0 ? sql`TRUE` : sql`q.id_articolo || ' ' || q.data_inizio_per NOT IN ${oneOf(rows.map(({ id_articolo, data_inizio_per }) => `${id_articolo} ${data_inizio_per}`))}`);

const WEEK = 7 * 86_400_000;

/** A quota that can't be had any more, and the number of the contract on this device that has it now. */
interface LostQuota { readonly quota: QuotaRow; readonly contract: string | undefined }

/** A quota in another contract that its customer signs or has signed. */
interface SignedQuota extends Pick<QuotaRow, 'tipo_riga'>, Pick<ContractData, 'tp_intest' | 'id_intest'> { readonly id: string; readonly number: string }

/**
 * Finds the other contract because of which a quota is gone. Nobody can buy what is bought there, but the company sells what is traded in. A customer can trade in his
 * quota as long as no contract is about it or, if he has bought it on this device, none since then.
 */
function takenBy(quota: QuotaRow, signed: readonly SignedQuota[]): SignedQuota | undefined {
  const others = signed.filter(({ id }) => id === quota.id_articolo);
  if (isBought(quota)) return others.find(isBought);
  const isHisPurchase = (other: SignedQuota): boolean => isBought(other) && other.tp_intest === 'S' && other.id_intest === String(quota.intestatario);
  return others[others.findLastIndex(isHisPurchase) + 1];
}

/**
 * Finds those of a contract's quotas that can't be had as they were chosen. One that is bought must still be for sale, and one that is traded in or sold
 * again must still belong to the same people. None can be taken by another contract, even if this is not sent yet, or if it was sent so lately that the
 * catalogue may be older.
 */
export async function lostQuotas(db: Sql, quotas: readonly QuotaRow[], contract?: number | null): Promise<LostQuota[]> {
  const ids = oneOf(quotas.map(({ id_articolo }) => id_articolo!));
  const entries = await db.select<PerHlvHolvalRow>(sql`SELECT * FROM per_hlv_holval WHERE id_articolo IN ${ids}`);
  const signed = await db.select<SignedQuota>(sql`
    SELECT id_articolo AS id, nr_doc_web AS number, tipo_riga, tp_intest, id_intest FROM contratti_hlv_r JOIN contratti_hlv ON id_app = id_testa_app
    WHERE id_articolo IN ${ids} AND ${ofCompany(getIdDitta())} AND step >= ${DOCUMENTS} AND (stato = 'N' OR whenlog > ${Date.now() - WEEK}) AND id_app IS NOT ${contract ?? null}
      AND tipo_vendita IS NOT 'M' -- with a mandate a quota stays its owner's until somebody buys it
    ORDER BY stato = 'N', whenlog`);
  const isThere = (row: QuotaRow): boolean => entries.some((entry) => entry.id_articolo === row.id_articolo && entry.data_inizio_per === row.data_inizio_per
    && (isBought(row) ? Number(entry.disp_immob) > 0 : entry.sn_ctr_ann !== 'S' && entry.intestatario === row.intestatario && entry.proprietario === row.proprietario));
  return quotas.map((quota) => ({ quota, contract: takenBy(quota, signed)?.number }))
    .filter(({ quota, contract }) => contract !== undefined || !isThere(quota));
}
