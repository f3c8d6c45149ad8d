import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { text } from '#base/texts.ts';
import '#attachments/screens/picked-files.ts';
import { company } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { stampaQuestionarioCompilato } from '#documents/print/questionnaire.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import { offerFiles } from '../../test/offer-files.ts';
import { button, keypadOpened } from '../../test/page.ts';
import { qst_syncQuestionariPerDitta } from './download.ts';
import './screens/closing-message.ts';
import './screens/questionnaire-form.ts';
import './screens/questionnaires.ts';
import { qst_stampaEFirmaQuestionario } from './sign.ts';
import { unfinished } from './unfinished.ts';

const answer = (question: number, name: string) => page.getByRole('group', { name: new RegExp(`^${question}\\.`) }).getByRole('radio', { name }).click();
const stored = () => db.select(sql`SELECT id_scelta, note FROM quest_compila_r ORDER BY id_scelta`);

beforeEach(async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  company.value = { ...company.value, id: 1 };
  await qst_syncQuestionariPerDitta(db, 1);
});

test('a questionnaire is refused until it is complete, and says where', async () => {
  await db.run(sql`UPDATE questionari SET id_attr_cfg = NULL`);
  void open('questionarioPanel', { questionnaire: 1001 });
  await answer(1, 'Sì');
  await page.getByRole('group', { name: /^3\./ }).getByRole('textbox').fill('9 mm');
  await answer(3, 'Misurato'); // needs a number
  await button(text('mob.Qst_salvaQuestionario')).click();
  await expect.poll(() => [...document.querySelectorAll('.problem')].map((problem) => problem.textContent.trim())).toEqual([
    text('mob.Qst_RispATutteDom'), text('mob.Qst_NotaNonValidaNum'), text('mob.Qst_RispATutteDom'), text('mob.Qst_RispATutteDom'),
  ]);
  expect(await stored()).toEqual([]);
  await page.getByRole('group', { name: /^3\./ }).getByRole('button').click();
  await keypadOpened();
  await userEvent.keyboard('{Delete}9,4-{Enter}');
  for (const [question, word] of [[2, 'Da sostituire subito'], [4, 'Sì'], [5, 'Nessuna']] as const) await answer(question, word);
  await button(text('mob.Qst_salvaQuestionario')).click();
  await expect.element(page.getByText('Impianto da rivedere entro un mese.')).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await expect.poll(() => find('questionarioPanel')).toBeUndefined();
  expect((await stored())[2]).toMatchObject({ note: '-9.4' });
});

test('if the server refuses everything, questionnaires can still be filled in and changed, and are sent later', async () => {
  address.value = serverAddress(['refused=getQuestionari', 'refused=compilaQuestionario']);
  void open('questionariMainPanel');
  await expect.element(page.getByText('QSTN - 1')).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await button(text('mob.Qst_Questionario')).click();
  await button('Nota libera').click();
  await page.getByLabelText('Testo').fill('Cancello aperto');
  await button(text('mob.Qst_salvaInviaQuestionario')).click();
  await button(text('mob.G_Ok')).click();
  await button(/^Nota libera,/).click();
  await page.getByLabelText('Testo').fill('Cancello chiuso');
  await button(text('mob.Qst_salvaQuestionario')).click();
  await expect.poll(() => find('questionarioPanel')).toBeUndefined();
  address.value = serverAddress();
  await button(text('mob.Doc_Invia')).click();
  await expect.element(page.getByText(text('mob.Doc_inviato'))).toBeVisible();
});

test('what was entered when the phone closed the app can be taken up again, but not what the user has left', async () => {
  const note = page.getByLabelText('Testo');
  void open('questionarioPanel', { questionnaire: 1004 });
  await note.fill('Cancello aperto');
  await expect.poll(() => unfinished(1004).value?.draft.note).toBe('Cancello aperto');
  const left = unfinished(1004).value;
  find('questionarioPanel')!.close();
  await expect.poll(() => find('questionarioPanel')).toBeUndefined();
  expect(unfinished(1004).value).toBeNull();
  unfinished(1004).value = left; // as if the app had been closed before
  void open('questionarioPanel', { questionnaire: 1004 });
  await button(text('mob.G_Yes')).click();
  await expect.element(note).toHaveValue('Cancello aperto');
  await button(text('mob.Qst_salvaQuestionario')).click();
  await expect.poll(() => find('questionarioPanel')).toBeUndefined();
  expect([await db.select(sql`SELECT note FROM quest_compila`), unfinished(1004).value]).toEqual([[{ note: 'Cancello aperto' }], null]);
});

test('files with the same name keep their own, and one that is removed goes only when the questionnaire is saved', async () => {
  const attached = async () => (await db.select<{ nome_file: string }>(sql`SELECT nome_file FROM quest_compila_all ORDER BY 1`)).map(({ nome_file }) => nome_file);
  void open('questionarioPanel', { questionnaire: 1004 });
  const attach = async () => {
    offerFiles(new File(['%PDF'], 'verbale.pdf'));
    await button(text('mob.Qst_aggiungiAllegato')).click();
    await button('Verbali firmati').click();
    await button(text('mob.G_Ok')).click();
  };
  await attach();
  await attach();
  await button('verbale_1.pdf').click();
  await button(text('mob.G_Annulla')).click();
  await button(text('mob.Qst_salvaQuestionario')).click();
  await expect.poll(() => find('questionarioPanel')).toBeUndefined();
  expect([await attached(), (await dataFolder.list('Questionari/1')).length]).toEqual([['verbale.pdf', 'verbale_1.pdf'], 2]);
  void open('questionarioPanel', { questionnaire: 1004, id: 1 });
  await button('verbale.pdf').click();
  await button(text('mob.Qst_Elimina')).click();
  await expect.element(button('verbale.pdf')).not.toBeInTheDocument();
  expect(await attached()).toHaveLength(2);
  await button(text('mob.Qst_salvaQuestionario')).click();
  await expect.poll(() => find('questionarioPanel')).toBeUndefined();
  expect([await attached(), (await dataFolder.list('Questionari/1')).length]).toEqual([['verbale_1.pdf'], 1]);
  void open('questionarioPanel', { questionnaire: 1004, id: 1 });
  await attach();
  await expect.element(button('verbale.pdf')).toBeVisible();
  find('questionarioPanel')!.close();
  await expect.poll(async () => (await dataFolder.list('Questionari/1')).length).toBe(1);
});

test('of a PDF that is signed in another app only a signed copy becomes an attachment', async () => {
  await db.run(sql`INSERT INTO quest_compila (id_quest_compila, id_questionario, dt_compilazione, firma) VALUES (9, 1006, 1, 'L')`);
  await db.run(sql`INSERT INTO quest_compila_r (id_quest_compila, id_scelta) SELECT 9, id_scelta FROM quest_scelte WHERE id_domanda = 100600 LIMIT 1`);
  const sign = async (copy: (name: string, content: Uint8Array<ArrayBuffer>) => File) => {
    const signed = qst_stampaEFirmaQuestionario(db, 9).then(() => 'done', (error: Error) => error.message);
    await expect.element(button(text('mob.G_Sfoglia'))).toBeVisible();
    const { name } = (await documentsFolder.list('Veprado/QUEST_1')).find(({ name }) => name.startsWith('PDFPRINT_1006-9'))!;
    offerFiles(copy(name, await documentsFolder.read(`Veprado/QUEST_1/${name}`)));
    await button(text('mob.G_Sfoglia')).click();
    return [await signed, (await db.select(sql`SELECT * FROM quest_compila_all`)).length, (await documentsFolder.list('Veprado/QUEST_1')).length];
  };
  expect(await sign((name, content) => new File([content], name))).toEqual(['done', 0, 0]);
  expect(await sign((_, content) => new File([content, '\n%signed'], 'other.pdf'))).toEqual([expect.stringContaining(text('mob.Qst_noFileCorrispon')), 0, 0]);
  const path = await stampaQuestionarioCompilato(db, 9, 'L');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 }); // meanwhile the phone has closed the app
  onTestFinished(() => { vi.useRealTimers(); });
  expect(await sign((_, content) => new File([content, '\n%signed'], path.split('/').at(-1)!.replace('.pdf', ' (1).pdf')))).toEqual(['done', 1, 0]);
});
