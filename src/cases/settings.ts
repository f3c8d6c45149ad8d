// The settings of the cases. A case follows those of its own company, which need not be the current one.
import { step } from '#base/failure.ts';
import { asCode, asFlag, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { refreshCompany } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { settingsFor, type CaseWorkCode, type Settings } from '#core/setting-codes.ts';
import { idExt_isAppAttiva, replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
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

/** A rule that finds agreements: the type of document, and the cases that it is for. */
const agreementRule = recordOf({
  id_cfg_doc_accordi: needed(asNumber),
  cod_doc_erp: needed(asCode),
  cls1: asNumber,
  cls2: asNumber,
  tipo_soggetto: asNumber,
  sn_da_pratica: asFlag,
  tipo_avviso_gen: asCode,
  ordinamento: asNumber,
  whenlog: asNumber,
  cod_tp_soggetto: asCode,
  des_tp_soggetto: asText,
});

const workSettings = recordOf({
  id_az_mrv: needed(asNumber),
  ...Object.fromEntries(workCodes.map((code) => [code, asCode])) as Record<CaseWorkCode, typeof asCode>,
  accordi: listOf(agreementRule, 'id_cfg_doc_accordi'),
});

/** Downloads the settings for work on cases, and the rules that find the agreement with a customer. Only companies that report such work have them. */
export async function idPra_getCfgPraticheManut(db: Sql, company: number): Promise<void> {
  if (!await idExt_isAppAttiva(db, company, '_APPC')) return;
  const { risultato: [sent] = [] } = await callServer(
    db, 'res/mobile/PraticheApp/getCfgPraticheManut', { aziende: String(company) }, 'cfg_pra_manut', recordOf({ risultato: listOf(workSettings) }));
  if (!sent) return;
  await db.transaction(async (db) => {
    await replaceSettings(db, Object.fromEntries(workCodes.map((code) => [code, sent[code] ?? ''])), company);
    if (sent.accordi) await storeRules(db, company, sent.accordi);
  });
  await refreshCompany(db);
}

/** Rules of two companies can have the same ids on the server. Here each gets its own, in the same order. */
async function storeRules(db: Sql, company: number, rules: readonly Read<typeof agreementRule>[]): Promise<void> {
  await db.run(sql`DELETE FROM cfg_doc_accordi WHERE id_ditta = ${company}`);
  const inOrder = rules.toSorted((a, b) => a.id_cfg_doc_accordi - b.id_cfg_doc_accordi);
  await insert(db, 'cfg_doc_accordi', inOrder.map((rule) => ({ ...rule, id_cfg_doc_accordi: undefined, id_ditta: company })));
}
