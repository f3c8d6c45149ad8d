// Whether a case has questionnaires. The cases ask this before they show them.
import { idP_isAMMQU, idP_isQCONA, idP_isQVCOM } from '#core/company/rights.ts';
import type { Settings } from '#core/setting-codes.ts';
import { idExt_isAppAttiva } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

interface Case { readonly id_pratica_t: number; readonly id_ditta: number | null; readonly id_soggetto: unknown; readonly id_workflow: number | null }

export interface OfCase {
  /** Whether the user sees questionnaires in the case. A case for a prospect has none. */
  readonly hasQuestionnaires: boolean;
  /** Whether its workflow has questionnaires, so that new ones can be filled in. */
  readonly offersQuestionnaires: boolean;
}

/** What a case has of questionnaires. The settings are those of its company. */
export async function questionnairesOf(db: Sql, { id_pratica_t, id_ditta, id_soggetto, id_workflow }: Case, settings: Settings): Promise<OfCase> {
  const maySee = [idP_isAMMQU, idP_isQCONA, idP_isQVCOM].some((right) => right(settings));
  if (!maySee || !id_soggetto || id_pratica_t < 0 || !await idExt_isAppAttiva(db, id_ditta!, '_QUES')) return { hasQuestionnaires: false, offersQuestionnaires: false };
  const [found] = await db.select<{ own: 0 | 1; offered: 0 | 1 }>(sql`
    SELECT EXISTS (SELECT 1 FROM pratica_quest p JOIN questionari q ON q.id_questionario = p.id_questionario WHERE id_pratica = ${id_pratica_t}) AS own,
      EXISTS (SELECT 1 FROM workflow_t_quest WHERE id_workflow_t = ${id_workflow}) AS offered`);
  const { own, offered } = found!;
  return { hasQuestionnaires: Boolean(own || offered), offersQuestionnaires: Boolean(offered) };
}
