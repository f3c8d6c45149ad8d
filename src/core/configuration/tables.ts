// The parts of a company's record that go into tables of their own.
import type { Sql } from '#database/database.ts';
import type { Value } from '#database/engine.ts';
import type { AziendeRow, PratichePrecompilateRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idL_getInfoDitta } from '../company/company.ts';
import type { CompanyRecord } from './record.ts';

/** The columns of a table, each with the member of the server's record that it is read from. */
type Columns = Readonly<Record<string, string>>;

const companyColumns: Columns = {
  id_az_mrv: 'idaz', cod_ditta: 'codDittaErp', descr: 'decrizione', ambiente: 'ambiente', azdef: 'azdef', syncro: 'syncro', nazione: 'naz_azi',
  provincia: 'prov_azi', indirizzo: 'ind_azi', localita: 'loc_azi', cap: 'cap_azi', telefono: 'tel_azi', email: 'email_azi', p_iva: 'p_iva_azi',
} satisfies Partial<Record<keyof AziendeRow, string>>;

/** The possible parts of a barcode. Each has a first and a last character. */
const barcodeParts = [
  'alter', 'colore', 'n_tag', 'd_tag', 'cod_lotto', 'qta', 'n_matricola', 'variante', 'cod_lotto2', 'commessa', 'n_rigo_prod', 'cod_fase', 'operazione',
  'cod_pack', 't_tag',
];
const barcodeColumns = ['s_cfg_bcode', 's_cfg_gen', 'n_priorita', 'lungh', 'txt_parametri', ...barcodeParts.flatMap((part) => [`${part}_in`, `${part}_fi`])];
const barcodeLayout: Columns = { id_az_mrv: 'idaz', ...Object.fromEntries(barcodeColumns.map((name) => [name, name])) };

/** The columns of a template for new cases. */
const caseTemplate: Columns = {
  id_ditta: 'idaz', id_precompilata: 'idPrecomp', nome_precompilata: 'nomePrecomp',
  tipo: 'tipo', titolo: 'titolo', descrizione: 'descrizione', priorita: 'priorita',
  id_soggetto: 'idSoggetto', id_prospect: 'idProspect', rag_soc_sog_prosp: 'rag_soc_sog_prosp', tipo_anag: 'tipo_anag', des_destinatario: 'des_destinatario',
  id_risorsa: 'idRisorsa', des_risorsa: 'des_risorsa', id_impianto_t: 'idImpiantoT', des_impianto_t: 'des_impianto_t',
  id_cls1: 'id_cls1', cls1: 'cls1', id_cls2: 'id_cls2', cls2: 'cls2', id_divisione: 'idDivisione', des_divisione: 'des_divisione',
  is_wf: 'isWf', id_workflow_t: 'idWorkflowT', desc_workflow_t: 'desc_workflow_t', id_workflow_ute: 'idWorkflowUte', rag_soc_ute_wf: 'rag_soc_ute_wf',
  id_workflow_r_ini: 'idWorkflowRIni', desc_workflow_r_ini: 'desc_workflow_r_ini',
  in_carico: 'inCarico', id_utente_inc: 'idUtenteInc', id_gruppo_inc: 'idGruppoInc', rag_soc_ute_grp_inc: 'rag_soc_ute_grp_inc',
  gruppi: 'gruppi', des_gruppi: 'des_gruppi', utenti: 'utenti', des_utenti: 'des_utenti', contatti: 'contatti', des_contatti: 'des_contatti',
  note_incaricato: 'noteIncaricato', pubblica_nota: 'pubblicaNota', id_mail_predef: 'idMail_predef', id_mail_tipo: 'idMail_tipo',
} satisfies Partial<Record<keyof PratichePrecompilateRow, string>>;

/** The server sends 0 for an empty value, but in these columns 0 is a real value. */
const withZero = ['n_priorita', 'lungh', 'in_carico'];

function valueOf(record: object, column: string, member: string): Value {
  const value = (record as Record<string, Value>)[member];
  return value || (value === 0 && withZero.includes(column) ? 0 : null);
}

async function insert(db: Sql, table: string, columns: Columns, records: readonly object[]): Promise<void> {
  const [names, members] = [Object.keys(columns), Object.values(columns)];
  await db.runMany(`INSERT INTO ${table} (${names.join()}) VALUES (${names.map(() => '?').join()})`,
    records.map((record) => members.map((member, i) => valueOf(record, names[i]!, member))));
}

/** Stores a company with its modules. The user's choice of the current company and of those to synchronise stays. Without a code or environment the old row stays. */
export async function storeCompany(db: Sql, record: CompanyRecord): Promise<void> {
  const { idaz, codDittaErp, ambiente, apatt = '' } = record;
  await db.run(sql`DELETE FROM cfg_prop WHERE codice = 'APPAT' AND id_az_mrv = ${idaz}`);
  await db.runMany(`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente, whenlog) VALUES ('APPAT', ?, ?, 'P', ?)`,
    apatt.split('|').filter((module) => module.trim()).map((module) => [module, idaz, Date.now()]));
  if (!codDittaErp || !ambiente) return;
  const known = await idL_getInfoDitta(db, idaz);
  await db.run(sql`DELETE FROM aziende WHERE id_az_mrv = ${idaz}`);
  await insert(db, 'aziende', companyColumns, [{ ...record, syncro: 'S', azdef: 'N', ...known && { syncro: known.syncro, azdef: known.azdef } }]);
}

/** Stores the layouts of the company's barcodes. If the list is empty, the old ones stay. */
export async function storeBarcodeLayouts(db: Sql, { idaz, cfgbcode = [] }: CompanyRecord): Promise<void> {
  if (cfgbcode.length === 0) return;
  await db.run(sql`DELETE FROM cfg_bcode WHERE id_az_mrv = ${idaz}`);
  await insert(db, 'cfg_bcode', barcodeLayout, cfgbcode.map((layout) => ({ ...layout, idaz })));
}

/** Stores the templates for new cases, and the types that a case can have. */
export async function storeCaseTemplates(db: Sql, { idaz, precompilate = [], tipi_pra = [] }: CompanyRecord): Promise<void> {
  await db.run(sql`DELETE FROM pratiche_precompilate WHERE id_ditta = ${idaz}`);
  await insert(db, 'pratiche_precompilate', caseTemplate, precompilate.map((template) => ({ ...template, idaz })));
  await db.run(sql`DELETE FROM pratiche_tipo WHERE id_ditta = ${idaz}`);
  await db.runMany('INSERT INTO pratiche_tipo (id_ditta, codice) VALUES (?, ?)', tipi_pra.map((code) => [idaz, code]));
}

/** Stores discounts by categories of customers and articles, for every company with the same code. Discounts with an id come with the prices, and stay. */
export async function storeCategoryDiscounts(db: Sql, { cascm = [] }: CompanyRecord): Promise<void> {
  const code = cascm[0]?.cod_ditta;
  if (!code) return;
  await db.run(sql`DELETE FROM tab_scm WHERE id_tab_scm IS NULL AND ditta IN (SELECT id_az_mrv FROM aziende WHERE cod_ditta = ${code})`);
  const rows = cascm.map((discount) => [
    discount.scm_1 ?? null, discount.scm_2 ?? null, discount.scm_3 ?? null, discount.cat_cli || null, discount.cat_art || null,
    discount.data_ini || null, discount.data_fin || null, discount.id_listino_base || null, code,
  ]);
  await db.runMany(`
    INSERT INTO tab_scm (ordinamento, sco1, sco2, sco3, id_cat_sog_t, id_cat_art_t, data_ini, data_fin, id_listino_base, ditta)
    SELECT 1, ?, ?, ?, ?, ?, ?, ?, ?, id_az_mrv FROM aziende WHERE cod_ditta = ?`, rows);
}
