// The synchronisation of questionnaires.
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Area } from '#core/area.ts';
import { getDescrAzienda } from '#core/company/company.ts';
import { ask } from '#ui/dialogs.ts';
import { lastDownload, qst_syncQuestionariPerDitta } from './download.ts';
import { qst_inviaQuestionariCompilatiPratiche } from './send-waiting.ts';

/** What could not be sent, until the user is told. */
const report = shared<readonly string[]>([]);

/** Shows a problem, and its details if the user wants to see them. */
async function qst_mostraErroreDettagli(message: string, details: string): Promise<void> {
  if (await ask('', message, { details: text('mob.Qst_Dettagli'), ok: text('mob.G_Ok') }) === 'details') await ask(text('mob.Qst_Dettagli'), details);
}

export const questionnaireArea: Area = {
  code: '_QUES', label: 'mob.G_Questionari', tag: 'QSTN', modules: ['_QUES'], section: 'quest',
  button: { id: 'idSyncQuestionari', label: 'mob.G_Questionari', done: 'mob.Qst_SyncQstTerminata' },
  async run(db, company) {
    const problems = await qst_inviaQuestionariCompilatiPratiche(db, company);
    if (problems.length > 0) report.value = [...report.value, [await getDescrAzienda(db, company).catch(() => ''), ...problems].filter(Boolean).join('\n\n')];
    await qst_syncQuestionariPerDitta(db, company);
  },
  async after() {
    const problems = report.value;
    report.value = [];
    if (problems.length > 0) await qst_mostraErroreDettagli(text('mob.Qst_ErrTrasfQuestComp'), problems.join('\n\n'));
  },
  async forget(_, company) { lastDownload(company).value = null; },
};
