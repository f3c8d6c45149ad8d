// The way through the wizard.
import type { Sql } from '#database/database.ts';
import { DOCUMENTS, roadOf } from '../rules/road.ts';
import { change, draft, reprice, setup } from './draft.ts';
import { saveDraft } from './save.ts';

/** From this step on the contract is stored whenever the user leaves a step. */
const STORED = 3;

const save = async (db: Sql): Promise<void> => { if (draft.value.step! >= STORED) await saveDraft(db); };

/** Goes on to the next step. */
export async function goOn(db: Sql): Promise<void> {
  await save(db);
  change({ step: roadOf(draft.value, setup.value).find((step) => step > draft.value.step!)! });
}

/** Goes back to the step before. */
export async function goBack(db: Sql): Promise<void> {
  await save(db);
  const { step } = draft.value;
  if (step! >= DOCUMENTS) reprice(draft.value);
  change({ step: roadOf(draft.value, setup.value).findLast((each) => each < step!)! });
}
