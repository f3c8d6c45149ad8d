import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { tell } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import type { WorkPlace } from './place.ts';
import { storedDepot } from './rules/depots.ts';
import { canSave, type WorkRow } from './rules/work-row.ts';
import { idImp_salvaRicambio } from './save.ts';

/** Checks a row, asks for its serial numbers if it needs them, and saves it. The result is false if the user cancels. */
export async function checkAndSave(db: Sql, { head, settings }: WorkPlace, row: WorkRow): Promise<boolean> {
  const { canSave: isComplete, errorMsg } = canSave(row, settings);
  if (!isComplete) throw new Failure(text(errorMsg!));
  if (errorMsg) await tell(text(errorMsg));
  const serials = row.article?.sn_matricole === 'S' ? await open('idmPanelMatr', { company: head.id_ditta!, row }) : [];
  if (!serials) return false;
  await idImp_salvaRicambio(db, head, { ...row, ...storedDepot(row, settings) }, serials)
    .catch(worded((reason) => `${text('mob.Imp_ErroreSalvataggio')} : ${reason}`));
  return true;
}
