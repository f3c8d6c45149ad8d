// The way through the wizard.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { attempt } from '#ui/act.ts';
import { masked } from '#ui/mask.ts';
import { popolaArrayPerPdf } from '../papers/make.ts';
import { idContHlv_caricaContrHlv } from '../papers/signed.ts';
import type { ContractData } from '../rules/contract.ts';
import { withoutPlan } from '../rules/price/without-plan.ts';
import { DOCUMENTS, firstIncomplete, roadOf, STEP } from '../rules/road.ts';
import { withMatrixValues } from '../rules/setup.ts';
import { idContrHlv_inviaNumeratore } from '../sending/post.ts';
import { change, draft, reprice, setup } from './draft.ts';
import { needsNewPlan } from './plan.ts';
import { saveDraft } from './save.ts';

/** From the summary on the contract is stored whenever the user leaves a step. */
const save = async (db: Sql): Promise<void> => { if (draft.value.step! >= STEP.summary) await saveDraft(db); };

/** Goes on to the next step. Before the documents are shown they are made, and the user can leave them only once all are signed. */
export async function goOn(db: Sql): Promise<void> {
  await save(db);
  const next = roadOf(draft.value, setup.value).find((step) => step > draft.value.step!)!;
  if (next === DOCUMENTS) return makePapers(db);
  if (draft.value.step === DOCUMENTS) {
    await checkSignatures();
    void attempt(() => idContrHlv_inviaNumeratore(db, draft.value)); // is done again before the contract is sent
  }
  change({ step: next });
}

/** The step at which a contract lacks something, or that of the documents if they can be made. One whose total has changed begins with its summary. */
export const stepToComplete = async (db: Sql, contract: ContractData): Promise<number> =>
  Math.min(firstIncomplete(contract, setup.value), await needsNewPlan(db, contract) ? STEP.summary : DOCUMENTS);

/** Makes the documents. What the contract lacks by now comes first, as a payment plan that fits. */
async function makePapers(db: Sql): Promise<void> {
  if (await needsNewPlan(db, draft.value)) draft.value = withoutPlan(draft.value);
  const step = await stepToComplete(db, draft.value);
  if (step < DOCUMENTS) return change({ step });
  const { suff } = await masked(text('mob.Load_GenPdf'), () => popolaArrayPerPdf(db, draft.value));
  change({ suff: suff!, step: DOCUMENTS });
  await saveDraft(db);
}

async function checkSignatures(): Promise<void> {
  const papers = await idContHlv_caricaContrHlv(draft.value);
  if (papers.some(({ non_firmati }) => non_firmati > 0)) throw new Failure(text('mob.Cohv_DocumentiNonFirmati'));
}

/** Goes back to the step before. */
export async function goBack(db: Sql): Promise<void> {
  await save(db);
  const step = roadOf(draft.value, setup.value).findLast((each) => each < draft.value.step!)!;
  if (step < DOCUMENTS && draft.value.step! >= DOCUMENTS) reprice(withMatrixValues(draft.value, setup.value)); // what was signed no longer counts
  change({ step });
}
