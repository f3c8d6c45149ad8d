// The settings of the cases. A case follows those of its own company, which need not be the current one.
import { step } from '#base/failure.ts';
import { refreshCompany } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { settingsFor, type CaseWorkCode, type Settings } from '#core/setting-codes.ts';
import { idExt_isAppAttiva, replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { CfgDocAccordiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';

const defaults: Settings = Object.assign({}, ...settingsFor('pra'));

/** Reads the settings of a company. Where it has none, the default applies. */
export async function idPra_recuperoConfigurazione(db: Sql, company: number): Promise<Settings> {
  const rows = await step('PRA 1', db.select<{ codice: string; valore: string }>(sql`SELECT codice, valore FROM cfg_prop WHERE id_az_mrv = ${company} ORDER BY id`));
  return { ...defaults, ...Object.fromEntries(rows.map(({ codice, valore }) => [codice, valore])) };
}

const oneToEight = [1, 2, 3, 4, 5, 6, 7, 8] as const;
const workCodes: readonly CaseWorkCode[] = [
  'NRSCR', 'PRAKM', 'MOGDR', 'DRERP', 'DRER2', 'DRER3', 'DRER4', 'DRER5', 'DRER6', 'DRER7', 'DRER8',
  ...oneToEight.flatMap((n) => [`APRD${n}`, `TSOI${n}`] as const),
];

type AgreementRule = Omit<CfgDocAccordiRow, 'id_ditta'>;
type WorkSettings = Readonly<Record<CaseWorkCode, string | number | null>> & { readonly accordi: readonly AgreementRule[] };

/** Downloads the settings for work on cases, and the rules that find the agreement with a customer. Only companies that report such work have them. */
export async function idPra_getCfgPraticheManut(db: Sql, company: number): Promise<void> {
  if (!await idExt_isAppAttiva(db, company, '_APPC')) return;
  const { risultato: [sent] = [] } = await callServer<{ risultato: readonly Partial<WorkSettings>[] }>(
    db, 'res/mobile/PraticheApp/getCfgPraticheManut', { aziende: String(company) }, 'cfg_pra_manut');
  if (!sent) return;
  await db.transaction(async (db) => {
    await replaceSettings(db, Object.fromEntries(workCodes.map((code) => [code, String(sent[code] ?? '')])), company);
    if (sent.accordi) await storeRules(db, company, sent.accordi);
  });
  await refreshCompany(db);
}

async function storeRules(db: Sql, company: number, rules: readonly AgreementRule[]): Promise<void> {
  await db.run(sql`DELETE FROM cfg_doc_accordi WHERE id_ditta = ${company}`);
  await insert(db, 'cfg_doc_accordi', rules.map((rule) => ({
    id_cfg_doc_accordi: rule.id_cfg_doc_accordi, id_ditta: company, cod_doc_erp: rule.cod_doc_erp, cls1: rule.cls1 || null, cls2: rule.cls2 || null,
    tipo_soggetto: rule.tipo_soggetto || null, sn_da_pratica: rule.sn_da_pratica || null, tipo_avviso_gen: rule.tipo_avviso_gen || null,
    ordinamento: rule.ordinamento || null, whenlog: rule.whenlog || null, cod_tp_soggetto: rule.cod_tp_soggetto || null, des_tp_soggetto: rule.des_tp_soggetto || null,
  })));
}
