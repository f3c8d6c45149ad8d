import { step } from '#base/failure.ts';
import { getIdDitta } from '#core/company/company.ts';
import { hasDocuments } from '#core/company/modules.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { questionnairesOf, type OfCase } from '#questionnaires/of-case.ts';
import { isActiveStep } from '../active-step.ts';
import type { CaseListRow, CaseStep } from '../case.ts';
import { caseWith } from '../list/query.ts';
import { idPra_recuperoConfigurazione } from '../settings.ts';

/** Everything that the device knows of a case. */
export interface CaseContent extends OfCase {
  readonly head: CaseListRow;
  /** The active step. */
  readonly step: CaseStep | undefined;
  /** The notes of that step, the latest first. */
  readonly notes: readonly PraticheNoteRow[];
  /** Whether contact persons were chosen for the case. */
  readonly hasContacts: boolean;
  /** Whether the user works with sales documents of the case's company, which must be the current one. */
  readonly hasDocuments: boolean;
  /** The settings of the case's company. */
  readonly settings: Settings;
}

/** Reads a case by its server id. The result is undefined if the device doesn't have it. */
export async function readCase(db: Sql, id: number): Promise<CaseContent | undefined> {
  const head = await caseWith(db, id);
  if (!head) return undefined;
  return step('SRP3', (async () => {
    const [activeStep, contacts, configured] = await Promise.all([
      readStep(db, id),
      db.select(sql`SELECT 1 FROM pra_contatti WHERE id_pratica = ${id} LIMIT 1`),
      idPra_recuperoConfigurazione(db, head.id_ditta!).then(async (settings) => ({ settings, ...await questionnairesOf(db, head, settings) })),
    ]);
    return { head, ...activeStep, ...configured, hasContacts: contacts.length > 0, hasDocuments: head.id_ditta === getIdDitta() && hasDocuments() };
  })());
}

/** The active step of a case, with its notes. */
async function readStep(db: Sql, id: number): Promise<Pick<CaseContent, 'step' | 'notes'>> {
  const [step] = await db.select<CaseStep>(sql`
    SELECT r.*, w.offline FROM pratiche_r r LEFT JOIN workflow_r w USING (id_workflow_r)
    WHERE id_pratica_t = ${id} AND ${isActiveStep} ORDER BY id_pra_r_app DESC`);
  return { step, notes: step ? await idPra_getNoteRiga(db, step) : [] };
}

/** The notes of a step, the latest first. One that the server knows has its notes under the id there. */
const idPra_getNoteRiga = (db: Sql, { id_pratiche_r, id_pra_r_app }: Pick<CaseStep, 'id_pratiche_r' | 'id_pra_r_app'>): Promise<PraticheNoteRow[]> =>
  step('Note', db.select(sql`
    SELECT * FROM pratiche_note WHERE ${id_pratiche_r ? sql`id_pratica_r = ${id_pratiche_r}` : sql`id_pra_r_app = ${id_pra_r_app}`} AND ifnull(tp_mod, '') <> 'C'
    ORDER BY data_ini DESC, id_app_note DESC`));
