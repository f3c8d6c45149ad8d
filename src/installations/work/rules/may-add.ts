import type { CaseListRow } from '#cases/case.ts';
import type { Settings } from '#core/setting-codes.ts';

/** Whether the user can report new work on a case, which must be maintenance (type M). In some companies this needs a right if the case follows a workflow. */
export const mayAdd = ({ tipo, id_workflow }: Pick<CaseListRow, 'tipo' | 'id_workflow'>, settings: Settings): boolean =>
  settings.TPRIM === 'U' && tipo === 'M' && (settings.PRMIA !== 'S' || settings['-AMRAP'] === 'S' || !id_workflow);
