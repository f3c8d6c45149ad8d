// The configuration of the contracts, as a company's record has it.
import { worded } from '#base/failure.ts';
import { among, asAmount, asCode, asFlag, asId, asNumber, asText, listOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { raiseCounter } from '#core/counters.ts';
import { idCat_download } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import { readSent } from '#core/server/unreadable.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import type { Tables } from '#database/rows.ts';
import { counterOf } from '../rules/number.ts';
import { ROWS, unlockKey } from '../rules/unlock-keys.ts';

/** What may be sold how: for a hotel and an operation, and for the hotel whose quotas are traded in. */
const matrixRecord = recordOf({
  id_matr: needed(asNumber), pro: asCode, tpc: asCode, dcon: asText, cop: asCode, ppr: asCode, rsn: asId, liv: asId, lip: asId, sve: asAmount, pao: asAmount,
  avsn: asFlag, spsn: asFlag, del: asAmount, opr: asFlag, mpr: asFlag, tpa: asId, ccon: asCode, cdi: asId, cap: asId, cpr: asId,
  cod_doc_privacy: asId, cod_ord_bon: asId, cod_sepa_alb: asId, cod_sepa_immob: asId, sco_max_cant: asAmount, delta_min_promo: asAmount, prom_commer: asId,
});

const matrixRow = ({ id_matr, pro, tpc, dcon, cop, ppr, rsn, liv, lip, sve, pao, avsn, spsn, del, opr, mpr, tpa, ccon, cdi, cap, cpr, ...same }: Read<typeof matrixRecord>):
NewRow<'per_hlv_matrice'> => ({
  ...same, id_matrice: id_matr, prodotto: pro, tipo_contratto: tpc, desc_contratto: dcon, cod_ope: cop, prod_permuta: ppr, rogitato_SN: rsn, listino_vendita: liv,
  listino_permuta: lip, sconto_vendita: sve, premio_age_operazione: pao, sco_ven_SN: avsn, sco_pag_SN: spsn, delta: del || null, over_price: opr, minus_price: mpr, tipo_pag: tpa,
  cod_contratto: ccon, cod_doc_inf: cdi, cod_all_perm: cap, cod_patto_riacq: cpr,
});

const contractsRecord = recordOf({
  hotel: listOf(recordOf({ cod: needed(asCode), desc: asText }), 'cod'),
  /** The parts of the references of direct debits, for a hotel and a form. */
  sepa: listOf(recordOf({
    cod_prod: needed(asCode), tip_cont: asCode, cod_mod: asCode, cod_sdd_1: asCode, cod_sdd_2: asCode, cod_sdd_3: asCode, cod_sdd_4: asCode,
  }), 'cod_prod', 'tip_cont', 'cod_mod'),
  /** The operations: sales (C) and mandates (M). */
  ope_hlv: listOf(recordOf({ id_ope: asNumber, ope: needed(asCode), desc: asText, tven: among('C', 'M'), tdoc: asId }), 'ope'),
  matr_hlv: listOf(matrixRecord, 'id_matr'),
  /** The forms, with the names of their files and their paths on the server. */
  mod_hlv: listOf(recordOf({ id_mod: asNumber, cmod: needed(asCode), desc: asText, nome: asCode, link: asText }), 'cmod'),
  pag_hlv: listOf(recordOf({ id_pag: asNumber, idd: asNumber, cpag: needed(asCode), ppa: asAmount, scli: asAmount, ttm: asNumber, dpag: asText }), 'idd', 'cpag'),
  /** The codes of the documents that a hotel signs. */
  con_hlv: listOf(recordOf({ id_doc: asNumber, cpr: needed(asCode), cvn: asCode, drn: asCode, drr: asCode }), 'id_doc', 'cpr'),
  /** The grid with the codes that unlock an operation. The place of each counts, also of an empty one. */
  codici: listOf(orElse(listOf(orElse(asCode, '')), [])),
  /** The highest number of each numbering code and year. */
  nrcont: listOf(recordOf({ cod: needed(asCode), ies: needed(asCode), val: needed(asNumber) })),
  conaz: asText,
  canthv: asText,
  /** The path of the file with the campaigns. */
  campagne: asText,
});
type ContractsRecord = Read<typeof contractsRecord>;

/** Stores the configuration of a company, and returns it as it could be read. A list that is missing in the record empties its table. What has no name is called by its code. */
export async function storeConfiguration(db: Sql, company: number, sent: unknown): Promise<ContractsRecord> {
  const record = readSent(contractsRecord, sent, 'getDitteUtente') ?? {};
  const { hotel = [], sepa, ope_hlv = [], matr_hlv = [], mod_hlv = [], pag_hlv = [], con_hlv = [], codici = [], nrcont = [], conaz, canthv } = record;
  await db.transaction(async (db) => {
    const replace = async <T extends keyof Tables>(table: T, rows: readonly NewRow<T>[] = []): Promise<void> => {
      await db.run({ text: `DELETE FROM ${table}`, params: [] });
      await insert(db, table, rows);
    };
    await replace('per_hlv_hotel', hotel.map(({ cod, desc = cod }) => ({ cod, desc })));
    await replace('per_hlv_sepa', sepa);
    await replace('per_hlv_ope', ope_hlv.map(({ id_ope, ope, desc = ope, tven, tdoc }) => ({ id_per_hlv_ope: id_ope, cod_ope: ope, descrizione: desc, tipo_vendita: tven, tipo_doc: tdoc })));
    await replace('per_hlv_matrice', matr_hlv.map(matrixRow));
    await replace('per_hlv_moduli', mod_hlv.map(({ id_mod, cmod, desc, nome }) => ({ id_per_hlv_mod: id_mod, cod_modulo: cmod, descrizione: desc, nome_file: nome })));
    await replace('per_hlv_pag', pag_hlv.map(({ id_pag, idd, cpag, ppa, scli, ttm, dpag = cpag }) =>
      ({ id_per_hlv_pag: id_pag, id_ditta: idd, cod_pag: cpag, perc_premio_age: ppa, sco_cli: scli, tot_mesi: ttm, des_pag: dpag })));
    await replace('per_hlv_doc_contratti', con_hlv.map(({ id_doc, cpr, cvn, drn, drr }) => ({ id_per_hlv_doc: id_doc, cod_prodotto: cpr, doc_VN: cvn, doc_RN: drn, doc_RR: drr })));
    await replace('codici', codici.slice(0, ROWS).flatMap((row, i) => row.map((codice, column) => ({ chiave: unlockKey(i, column), codice }))));
    for (const { cod, ies, val } of nrcont) await raiseCounter(db, counterOf(company, cod, ies), val);
    await replaceSettings(db, { CONAZ: conaz ?? null }, company);
    await replaceSettings(db, { CANTHV: canthv ?? '' });
  });
  return record;
}

/** Downloads the campaigns, and the forms that contracts are printed on, by their codes. A file that fails stays as it was, and the others are downloaded all the same. */
export async function downloadForms({ mod_hlv = [], campagne }: ContractsRecord): Promise<void> {
  const files = [...mod_hlv.map(({ cmod, link }) => [`DOC/${safeName(cmod)}.pdf`, link] as const), ['campagne.json', campagne] as const];
  const downloads = files.flatMap(([name, path]) => (path
    ? [idCat_download(address.value + path, `Conthv/${name}`).catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')} (${name} - ${reason})`))] : []));
  await Promise.allSettled(downloads);
  await Promise.all(downloads); // tells the first failure
}
