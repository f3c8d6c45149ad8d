// Downloads cases by their ids, and stores them.
import { step } from '#base/failure.ts';
import { listOf, recordOf } from '#base/reading.ts';
import { isCaseEdited } from '#core/company/unsent.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { removeInstallations } from '#installations/tree/remove.ts';
import { prospectNow } from '../current-id.ts';
import { caseRecord, type CaseRecord } from './record.ts';
import { headRow } from './rules/rows.ts';
import { storeContacts, storeDocuments, storeQuestionnaires, storeSteps } from './satellites.ts';

/** Everything that the user can change in a case, as one text. */
const content = sql`json_array(titolo, descrizione, priorita, letta > 0,
  (SELECT json_group_array(id_pra_r_app) FROM pratiche_r r WHERE r.id_pratica_t = t.id_pratica_t),
  (SELECT json_group_array(json_array(id_app_note, note, pubblica, tp_mod)) FROM pratiche_note
    WHERE id_pra_r_app IN (SELECT id_pra_r_app FROM pratiche_r r WHERE r.id_pratica_t = t.id_pratica_t)))`;

/** Cases of a company that the server has sent, and what was stored of them when they were requested. */
interface Delivery { readonly company: number; readonly records: readonly CaseRecord[]; readonly before: ReadonlyMap<number, string> }

/** Asks the server for cases by their ids. */
export async function askForCases(db: Sql, company: number, ids: readonly (string | number)[]): Promise<Delivery> {
  const before = await db.select<{ id: number; content: string }>(sql`
    SELECT id_pratica_t AS id, ${content} AS content FROM pratiche_t t WHERE id_pratica_t IN ${oneOf(ids)}`);
  const { risultato: records = [] } = await step('PRA - 2', callServer(
    db, 'res/mobile/RestMobile/getPratiche', { aziende: String(company), prope: 'N', allR: 'N', idpra: ids.join() }, 'respratiche', recordOf({ risultato: listOf(caseRecord, 'idPraT') })));
  return { company, records, before: new Map(before.map(({ id, content }) => [id, content])) };
}

type StoredCase = PraticheTRow & { readonly edited: 0 | 1; readonly content: string };

/**
 * Stores the server's copies of cases, and returns the ids of those that were stored. A case with unsent changes stays as it is, and so does one that has changed
 * since it was requested.
 */
export const storeCases = (db: Sql, { company, records, before }: Delivery): Promise<number[]> => step('PRA 4', db.transaction(async (db) => {
  const sent = new Map(records.map((record) => [record.idPraT, record]));
  const stored = await db.select<StoredCase>(sql`
    SELECT *, ${isCaseEdited} AS edited, ${content} AS content FROM pratiche_t t WHERE id_pratica_t IN ${oneOf([...sent.keys()])}`);
  const there = new Map<number, PraticheTRow>();
  for (const { edited, content, ...row } of stored) {
    if (edited || content !== before.get(row.id_pratica_t)) sent.delete(row.id_pratica_t);
    there.set(row.id_pratica_t, row);
  }
  const elsewhere = stored.filter(({ id_pratica_t: id, id_impianto_t }) => id_impianto_t && sent.has(id) && sent.get(id)!.idImp !== id_impianto_t);
  if (elsewhere.length > 0) await removeInstallations(db, oneOf(elsewhere.map(({ id_pratica_t }) => id_pratica_t))); // they are about another installation now
  await insert(db, 'pratiche_t', [...sent].map(([id, record]) => // a stored case never changes its company
    ({ id_ditta: company, ...there.get(id), ...headRow(record), ...ownerNow(company, record), ...unsentMark(there.get(id)) })), 'OR REPLACE');
  await storeSteps(db, sent);
  await storeContacts(db, company, sent);
  await storeQuestionnaires(db, sent);
  await storeDocuments(db, sent);
  return [...sent.keys()];
}));

/** The server may still name the prospect that has become the customer of a case. */
const ownerNow = (company: number, { idSogg, idPro }: CaseRecord) => (idPro && !idSogg ? prospectNow(idPro, company) : {});

/** The columns of a case that the user has read, while the server doesn't know this yet. */
const unsentMark = (row?: PraticheTRow) => (row && row.letta! > 1 ? { letta: row.letta, notifica: row.notifica } : {});
