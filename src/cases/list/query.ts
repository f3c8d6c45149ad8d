import { lastMomentOf } from '#base/dates.ts';
import { step } from '#base/failure.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { every, oneOf, sql, type Query } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import { setBadge } from '#device/push.ts';
import { isActiveStep } from '../active-step.ts';
import type { CaseListRow } from '../case.ts';
import { prospectNow } from '../current-id.ts';
import { valuesIn, type CaseFilter } from '../filter/rules/filter.ts';

/** The tables that a list of cases is read from. */
export const caseTables = ['pratiche_t', 'pratiche_r', 'pratiche_t_log', 'anasog'];

/** The cases of the current company that a filter lets through, in the company's order. Without a limit all of them are returned. */
export const idPra_caricaPraticheDaDB = (db: Sql, filter: CaseFilter, offset = 0, limit = -1): Promise<CaseListRow[]> => {
  const order = orderBy(setting('ATORC'));
  return cases(db, sql`t.id_pra_t_app IN (
    SELECT t.id_pra_t_app FROM pratiche_t t LEFT JOIN pratiche_r r ON ${isActive} WHERE ${matches(filter)} ORDER BY ${order} LIMIT ${limit} OFFSET ${offset})`, order);
};

/** A case by its server id, which is negative for one that was made on this device. */
export const caseWith = async (db: Sql, id: number): Promise<CaseListRow | undefined> => (await cases(db, sql`t.id_pratica_t = ${id}`))[0];

const isActive = sql`r.id_pra_r_app = (SELECT max(id_pra_r_app) FROM pratiche_r WHERE id_pratica_t = t.id_pratica_t AND ${isActiveStep})`;

const cases = (db: Sql, condition: Query, order = sql`t.id_pra_t_app`): Promise<CaseListRow[]> => step('PRA 2', db.select(sql`
  SELECT t.*, r.id_gruppo_lavoro, r.descr_gruppo_lavoro, r.id_utente_incaricato, r.descr_utente_incaricato, r.titolo_wf_r,
    (SELECT count(*) FROM pratiche_t_log l WHERE l.id_pra_t_app = t.id_pra_t_app) AS modifiche,
    trim(concat_ws(' ', ifnull(s.rag_soc_1, p.rag_soc_1), ifnull(s.rag_soc_2, p.rag_soc_2))) AS rag_soc
  FROM pratiche_t t LEFT JOIN pratiche_r r ON ${isActive}
  LEFT JOIN anasog s ON s.tipo = 'S' AND s.id_az_mrv = t.id_ditta AND s.id_sogg = t.id_soggetto
  LEFT JOIN anasog p ON p.tipo = 'P' AND p.id_az_mrv = t.id_ditta AND p.id_qel = t.id_prospect
  WHERE ${condition} ORDER BY ${order}`));

/**
 * Whether a user does the active step. One that was made on this device may name no user until the server gives it to somebody. Until then it counts as his. But if it
 * names a group, it does so only if he also had the last step that the server knows.
 */
const isMine = (user: number): Query => sql`(r.id_utente_incaricato = ${user} OR r.id_pra_r_app IS NOT NULL AND coalesce(r.id_pratiche_r, r.id_utente_incaricato) IS NULL
  AND (r.id_gruppo_lavoro IS NULL OR ${user} =
    (SELECT id_utente_incaricato FROM pratiche_r WHERE id_pratica_t = t.id_pratica_t AND id_pratiche_r IS NOT NULL ORDER BY progressivo DESC LIMIT 1)))`;

function matches(filter: CaseFilter): Query {
  const { id_soggetto, id_prospect } = filter.id_prospect === null ? filter : prospectNow(filter.id_prospect);
  const ofClass = (number: 1 | 2, column: Query): Query | false => {
    const ids = valuesIn(filter, number).map(({ id_cls }) => id_cls);
    return ids.length > 0 && sql`${column} IN ${oneOf(ids)}`;
  };
  return every([
    sql`t.id_ditta = ${getIdDitta()}`,
    filter.pratiche_mostrate === 'INCARICO' && isMine(Number(setting('id_utente'))),
    filter.numero && holds(sql`t.numero`, filter.numero),
    filter.soggetto && holds(sql`t.riferimento`, filter.soggetto),
    filter.tit_desc && sql`(${holds(sql`t.titolo`, filter.tit_desc)} OR ${holds(sql`t.descrizione`, filter.tit_desc)})`,
    filter.tit_passo && holds(sql`r.titolo_wf_r`, filter.tit_passo),
    filter.solo_nuove && sql`t.letta = 0`,
    filter.solo_notificate && sql`t.notifica <> 0`,
    ofClass(1, sql`t.id_cls1`),
    ofClass(2, sql`t.id_cls2`),
    filter.data_scad_da && sql`t.dt_scadenza >= ${filter.data_scad_da}`,
    filter.data_scad_a && sql`t.dt_scadenza <= ${filter.data_scad_a}`,
    filter.data_schedula_da && sql`t.dt_schedula >= ${filter.data_schedula_da}`,
    filter.data_schedula_a && sql`t.dt_schedula <= ${lastMomentOf(filter.data_schedula_a)}`, // it has a time
    id_soggetto !== null && sql`t.id_soggetto = ${id_soggetto}`,
    id_prospect !== null && sql`t.id_prospect = ${id_prospect}`,
  ]);
}

const keys: Readonly<Record<string, Query>> = {
  S: sql`t.dt_scadenza`, P: sql`t.priorita`, D: sql`t.dt_apertura`, N: sql`t.numero`, T: sql`t.titolo`, Z: sql`t.dt_scad_passo`, K: sql`t.dt_schedula`,
};

/** Reads the letters of the company's order. Upper case means descending, and other letters mean nothing. */
const orderBy = (letters: string): Query => letters.split('').flatMap((letter) => {
  const key = keys[letter.toUpperCase()];
  return key ? [letter === letter.toUpperCase() ? sql`${key} DESC` : key] : [];
}).reduceRight((rest, key) => sql`${key}, ${rest}`, sql`t.id_pra_t_app`);

/** Shows the number of unread notifications of all cases on the icon of the app, if the device can. */
export async function showNotifications(db: Sql): Promise<void> {
  const [sum] = await db.select<{ count: number }>(sql`SELECT total(notifica) AS count FROM pratiche_t`);
  await setBadge(sum!.count).catch(console.warn);
}
