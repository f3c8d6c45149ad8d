// Whether a case has questionnaires. The cases ask this before they show them.
import { idPra_recuperoConfigurazione } from '#cases/settings.ts';
import { idP_isAMMQU, idP_isQCONA, idP_isQVCOM } from '#core/company/rights.ts';
import { idExt_isAppAttiva } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

interface Case { readonly id_pratica_t: number; readonly id_ditta: number | null; readonly id_soggetto: unknown; readonly id_workflow: number | null }

/** Whether the user sees questionnaires in a case: those that it has, and those of its workflow. A case for a prospect has none. */
export async function hasQuestionnaires(db: Sql, { id_pratica_t, id_ditta, id_soggetto, id_workflow }: Case): Promise<boolean> {
  if (!id_soggetto || id_pratica_t < 0) return false;
  const settings = await idPra_recuperoConfigurazione(db, id_ditta!);
  const maySee = [idP_isAMMQU, idP_isQCONA, idP_isQVCOM].some((right) => right(settings));
  if (!maySee || !await idExt_isAppAttiva(db, id_ditta!, '_QUES')) return false;
  const found = await db.select(sql`
    SELECT 1 FROM pratica_quest p JOIN questionari q ON q.id_questionario = p.id_questionario WHERE id_pratica = ${id_pratica_t}
    UNION ALL SELECT 1 FROM workflow_t_quest WHERE id_workflow_t = ${id_workflow} LIMIT 1`);
  return found.length > 0;
}
