// Stores what belongs to downloaded cases: steps with notes, contact persons, questionnaires and documents.
import { storePeople } from '#contacts/store.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { CaseRecord } from './record.ts';
import { documentRow, noteRow, stepRow } from './rules/rows.ts';

/** Cases by their ids. */
type Cases = ReadonlyMap<number, CaseRecord>;

/** Only the active step of a case is kept, with the notes of all its steps. A case without steps in its record keeps its own. */
export async function storeSteps(db: Sql, cases: Cases): Promise<void> {
  const sent = [...cases].flatMap(([id, { righe }]) => (righe?.length ? { id, steps: righe } : []));
  const ids = oneOf(sent.map(({ id }) => id));
  const steps = sent.flatMap(({ steps }) => steps);
  await db.run(sql`
    DELETE FROM pratiche_note WHERE id_pratica_r IN ${oneOf(steps.map(({ idR }) => idR))}
      OR id_pra_r_app IN (SELECT id_pra_r_app FROM pratiche_r WHERE id_pratica_t IN ${ids})`);
  await db.run(sql`DELETE FROM pratiche_r WHERE id_pratica_t IN ${ids}`);
  await insert(db, 'pratiche_r', sent.map(({ id, steps }) => stepRow(id, steps.at(-1)!)));
  const keys = new Map((await db.select<{ id: number; key: number }>(sql`SELECT id_pratiche_r AS id, id_pra_r_app AS key FROM pratiche_r WHERE id_pratica_t IN ${ids}`))
    .map(({ id, key }) => [id, key]));
  await insert(db, 'pratiche_note', steps.flatMap(({ idR, praNote = [] }) => praNote.map((note) => ({ ...noteRow(idR, note), id_pra_r_app: keys.get(idR) }))));
}

/** A contact person that the server no longer sends stays linked. */
export async function storeContacts(db: Sql, company: number, cases: Cases): Promise<void> {
  const links = [...cases].flatMap(([id, { contat = [] }]) => contat.flatMap((person) => (person.ti === 'C' ? { id, person } : [])));
  if (links.length === 0) return;
  await storePeople(db, links.map(({ person }) => person), company);
  await db.runMany(`
    INSERT INTO pra_contatti (id_pratica, id_contatto) SELECT ?1, ?2
    WHERE NOT EXISTS (SELECT 1 FROM pra_contatti WHERE id_pratica = ?1 AND id_contatto = ?2)`, links.map(({ id, person }) => [id, person.idc]));
}

/** The links of questionnaires that were filled in stay. */
export async function storeQuestionnaires(db: Sql, cases: Cases): Promise<void> {
  await db.run(sql`DELETE FROM pratica_quest WHERE id_pratica IN ${oneOf([...cases.keys()])} AND id_quest_compila IS NULL`);
  await db.runMany(`
    INSERT INTO pratica_quest (id_pratica, id_questionario) SELECT ?1, ?2
    WHERE NOT EXISTS (SELECT 1 FROM pratica_quest WHERE id_pratica = ?1 AND id_questionario = ?2)`,
  [...cases].flatMap(([id, { pratica_qst = [] }]) => pratica_qst.map((questionnaire) => [id, questionnaire])));
}

/** Documents that only the device knows stay linked. They have neither of the server's ids, so a record without both could never be removed. */
export async function storeDocuments(db: Sql, cases: Cases): Promise<void> {
  await db.run(sql`DELETE FROM pratiche_doc WHERE id_pratica_t IN ${oneOf([...cases.keys()])} AND (id_doc_mrv IS NOT NULL OR id_doc_erp IS NOT NULL)`);
  await insert(db, 'pratiche_doc', [...cases].flatMap(([id, { documenti = [] }]) =>
    documenti.filter(({ id_doc_mrv, id_doc_erp }) => id_doc_mrv || id_doc_erp).map((document) => documentRow(id, document))));
}
