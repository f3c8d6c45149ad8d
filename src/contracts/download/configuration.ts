// The configuration of the contracts, as a company's record has it.
import { worded } from '#base/failure.ts';
import { safeName } from '#base/safe-name.ts';
import { text } from '#base/texts.ts';
import { textOf, type CompanyRecord } from '#core/configuration/record.ts';
import { raiseCounter } from '#core/counters.ts';
import { idCat_download } from '#core/server/download.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import type { Parameter } from '#database/sql.ts';
import { counterOf } from '../rules/number.ts';
import { ROWS, unlockKey } from '../rules/unlock-keys.ts';

/** For each table its list in the record, and its columns with the fields of the list. */
const tables: readonly (readonly [table: string, list: string, fields: Readonly<Record<string, string>>])[] = [
  ['per_hlv_hotel', 'hotel', { cod: 'cod', desc: 'desc' }],
  ['per_hlv_sepa', 'sepa', {
    cod_prod: 'cod_prod', tip_cont: 'tip_cont', cod_mod: 'cod_mod', cod_sdd_1: 'cod_sdd_1', cod_sdd_2: 'cod_sdd_2', cod_sdd_3: 'cod_sdd_3', cod_sdd_4: 'cod_sdd_4',
  }],
  ['per_hlv_ope', 'ope_hlv', { id_per_hlv_ope: 'id_ope', cod_ope: 'ope', descrizione: 'desc', tipo_vendita: 'tven', tipo_doc: 'tdoc' }],
  ['per_hlv_matrice', 'matr_hlv', {
    id_matrice: 'id_matr', prodotto: 'pro', tipo_contratto: 'tpc', desc_contratto: 'dcon', cod_ope: 'cop', prod_permuta: 'ppr', rogitato_SN: 'rsn',
    listino_vendita: 'liv', listino_permuta: 'lip', sconto_vendita: 'sve', premio_age_operazione: 'pao', sco_ven_SN: 'avsn', sco_pag_SN: 'spsn', delta: 'del',
    over_price: 'opr', minus_price: 'mpr', tipo_pag: 'tpa', cod_contratto: 'ccon', cod_doc_inf: 'cdi', cod_all_perm: 'cap', cod_patto_riacq: 'cpr',
    cod_doc_privacy: 'cod_doc_privacy', cod_ord_bon: 'cod_ord_bon', cod_sepa_alb: 'cod_sepa_alb', cod_sepa_immob: 'cod_sepa_immob',
    sco_max_cant: 'sco_max_cant', delta_min_promo: 'delta_min_promo', prom_commer: 'prom_commer',
  }],
  ['per_hlv_moduli', 'mod_hlv', { id_per_hlv_mod: 'id_mod', cod_modulo: 'cmod', descrizione: 'desc', nome_file: 'nome' }],
  ['per_hlv_pag', 'pag_hlv', {
    id_per_hlv_pag: 'id_pag', id_ditta: 'idd', cod_pag: 'cpag', perc_premio_age: 'ppa', sco_cli: 'scli', tot_mesi: 'ttm', des_pag: 'dpag',
  }],
  ['per_hlv_doc_contratti', 'con_hlv', { id_per_hlv_doc: 'id_doc', cod_prodotto: 'cpr', doc_VN: 'cvn', doc_RN: 'drn', doc_RR: 'drr' }],
];

type Fields = Readonly<Record<string, Parameter | undefined>>;

/** A list of the record. It is empty if the server has sent none, or a text instead. */
const listOf = <T>(record: CompanyRecord, name: string): readonly T[] => (Array.isArray(record[name]) ? record[name] as readonly T[] : []);

/** Stores the configuration of a company. A list that is missing in the record empties its table. */
export const storeConfiguration = (db: Sql, record: CompanyRecord): Promise<void> => db.transaction(async (db) => {
  const replace = async (table: string, columns: readonly string[], rows: readonly (readonly Parameter[])[]): Promise<void> => {
    await db.run({ text: `DELETE FROM ${table}`, params: [] });
    await db.runMany(`INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()})`, rows);
  };
  for (const [table, list, fields] of tables) {
    await replace(table, Object.keys(fields), listOf<Fields>(record, list).map((entry) => Object.values(fields).map((field) => entry[field] ?? null)));
  }
  const codes = listOf<readonly string[]>(record, 'codici').slice(0, ROWS);
  await replace('codici', ['chiave', 'codice'], codes.flatMap((row, i) => row.map((code, column) => [unlockKey(i, column), code])));
  for (const { cod, ies, val } of listOf<{ cod: string; ies: string; val: number }>(record, 'nrcont')) {
    await raiseCounter(db, counterOf(record.idaz, cod, ies), Number(val));
  }
  await replaceSettings(db, { CONAZ: textOf(record, 'conaz') || null }, record.idaz);
  await replaceSettings(db, { CANTHV: textOf(record, 'canthv') });
});

/** Downloads the forms that contracts are printed on, and the campaigns. A file that fails stays as it was, and the others are downloaded all the same. */
export async function downloadForms(record: CompanyRecord): Promise<void> {
  const campaigns = textOf(record, 'campagne');
  const forms = listOf<{ nome: string; link: string }>(record, 'mod_hlv').map(({ nome, link }) => [link, `DOC/${safeName(nome)}`] as const);
  const downloads = [...forms, ...(campaigns ? [[campaigns, 'campagne.json'] as const] : [])].map(([path, name]) =>
    idCat_download(address.value + path, `Conthv/${name}`).catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')} (${name} - ${reason})`)));
  await Promise.allSettled(downloads);
  await Promise.all(downloads); // tells the first failure
}
