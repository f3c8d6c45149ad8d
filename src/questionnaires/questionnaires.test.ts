import { beforeEach, expect, test, vi } from 'vitest';
import { all_getTipiAllPerArea, storeTypes } from '#attachments/types.ts';
import { noonOf } from '#base/dates.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { cacheFolder, dataFolder } from '#device/files.ts';
import { connection } from '#device/network.ts';
import { received } from '../../backoffice/questionnaires/questionnaires.ts';
import { serverAddress, type Switch } from '../../backoffice/switches.ts';
import { newDevice, onServer } from '../../test/log-in.ts';
import { readContent } from './content.ts';
import { qst_syncQuestionariPerDitta } from './download.ts';
import { keepFile, pathOf, qst_deleteAllegatoQuestionario, qst_eliminaCompilazioneQst, removeFiles } from './files.ts';
import { openForms } from './in-use.ts';
import { qst_getAllegatiQuestCompila, qst_getCfgTabQuestionario, qst_getQuestCompilabiliNoWorkflow, qst_getQuestionariCompilati, qst_getQuestionariPratica } from './questionnaires.ts';
import { reserveId, saveCompilation } from './save.ts';
import { qst_inviaQuestionariCompilatiPratiche } from './send-waiting.ts';
import { qst_inviaQuestionarioCompilato } from './send.ts';
import { unfinished } from './unfinished.ts';

let db: Database;

beforeEach(async () => {
  db = await newDevice();
  company.value = { ...company.value, id: 1 };
  for (const id of [1, 2]) await qst_syncQuestionariPerDitta(db, id);
});

const WITHDRAWN = 1008;
const aCase = { id_pratica_t: 7, id_ditta: 1, dt_apertura: 1, tipo: 'S', numero: '7' };

/** Fills a questionnaire in with the first answer to each question. */
async function fillIn(questionnaire: number, more: Partial<Parameters<typeof saveCompilation>[1]> & { note?: string } = {}): Promise<number> {
  const { note = '', ...others } = more;
  await new Promise((resolve) => { setTimeout(resolve, 2); }); // the server knows them by their times, and nobody saves two at once
  const { questionnaire: definition, questions, attribute, draft } = await readContent(db, questionnaire, others.id);
  const answers = Object.fromEntries(questions.map(({ id_domanda, scelte }) => [id_domanda, { choice: scelte[0]!.id_scelta, note: '12,5' }]));
  const values = { id_attr_cfg: 81, tipo_dato: 'A', values: [{ id_cfg_tab: 810, valore: 'IMP1' }, { id_cfg_tab: 811, valore: 'IMP2' }] };
  return saveCompilation(db, { questionnaire: definition, questions, draft: { ...draft, answers, note }, attribute: attribute && values, ...others });
}

async function attach(compilation: number, name: string, descrizione = ''): Promise<void> {
  const row = { id_quest_compila: compilation, id_tipo_allegato: 1, nome_file: name, descrizione, dimensione: 3, whenlog: Date.now(), inviato: 'N' };
  await insert(db, 'quest_compila_all', [row]);
  await dataFolder.write(pathOf(row), 'jpg');
}

test('a questionnaire arrives once, also if the first answer is lost, and a photo that fails follows later', async () => {
  await insert(db, 'allegato_tipo', ['EVENTO', 'PRA_T'].map((area_allegato) => ({ id_tipo_allegato: 1, area_allegato }))); // other areas can have the same type
  const id = await fillIn(1001, { note: '#lost' });
  await attach(id, 'a.jpg');
  await attach(id, 'b.jpg', '#refuse');
  expect((await qst_getAllegatiQuestCompila(db, id)).map(({ nome_file }) => nome_file)).toEqual(['a.jpg', 'b.jpg']);
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('Connessione fallita');
  await expect(Promise.all([qst_inviaQuestionarioCompilato(db, id), qst_inviaQuestionarioCompilato(db, id)])).rejects.toThrow('b.jpg');
  const [sent, ...others] = received(onServer());
  expect([others.length, sent!.attr_cfg, sent!.risposte.length, sent!.files.map(({ name }) => name)]).toEqual([0, '810,811', 5, ['a.jpg']]);
  await db.run(sql`UPDATE quest_compila_all SET descrizione = 'Cabina'`);
  expect(await qst_inviaQuestionariCompilatiPratiche(db, 1)).toEqual([]);
  expect(received(onServer()).map(({ files }) => files.map(({ name }) => name))).toEqual([['a.jpg', 'b.jpg']]);
});

test('a questionnaire without an answer is there once when it is corrected, and can no longer be deleted unless the server refuses it', async () => {
  const offline = await fillIn(1001);
  connection.value = 'none';
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await expect(qst_inviaQuestionarioCompilato(db, offline)).rejects.toThrow(text('mob.G_NoConnAlert'));
  connection.value = 'wifi';
  await qst_eliminaCompilazioneQst(db, offline); // it never left the device

  const id = await fillIn(1001, { note: '#lost' });
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('Connessione fallita');
  await expect(qst_eliminaCompilazioneQst(db, id)).rejects.toThrow(text('mob.Qst_MayHaveArrived'));
  await fillIn(1001, { note: '#refuse', id });
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('Richiesta rifiutata');
  await fillIn(1001, { note: 'Corretto', id });
  await qst_inviaQuestionarioCompilato(db, id);
  expect(received(onServer()).map(({ note }) => note)).toEqual(['Corretto']);

  const closed = await fillIn(1001);
  address.value = serverAddress(['lost=compilaQuestionario']);
  await expect(qst_inviaQuestionarioCompilato(db, closed)).rejects.toThrow('Connessione fallita');
  address.value = serverAddress(['refused=compilaQuestionario']);
  await expect(qst_inviaQuestionarioCompilato(db, closed)).rejects.toThrow('Richiesta rifiutata');
  await qst_eliminaCompilazioneQst(db, closed);
});

test('a photo whose answer was lost can no longer be deleted, but one that the server does not take can', async () => {
  const id = await fillIn(1001);
  const sendAndDelete = async (on: Switch) => {
    address.value = serverAddress([on]);
    await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('.jpg');
    await qst_deleteAllegatoQuestionario(db, (await qst_getAllegatiQuestCompila(db, id)).at(-1)!);
  };
  await attach(id, 'large.jpg');
  await sendAndDelete('missing=uploadAllegatoQuestionario');
  await attach(id, 'a.jpg');
  await expect(sendAndDelete('lost=uploadAllegatoQuestionario')).rejects.toThrow(text('mob.Qst_MayHaveArrived'));
  await expect(sendAndDelete('missing=uploadAllegatoQuestionario')).rejects.toThrow(text('mob.Qst_MayHaveArrived'));
  address.value = serverAddress();
  await qst_inviaQuestionarioCompilato(db, id);
  expect(received(onServer()).map(({ files }) => files.map(({ name }) => name))).toEqual([['a.jpg']]);
});

test.each([
  ['N', 12.5, '12,5'], ['B', 'S', text('mob.G_Yes')], ['C', 'Scala <B>', 'Scala <B>'],
  ['D', noonOf(new Date(2026, 11, 25).getTime()), '25-12-2026'],
])('an attribute of kind %s with the value %s reads "%s" on the screen and in the print, and is sent', async (tipo_dato, valore, shown) => {
  await db.run(sql`UPDATE attr_questionari SET tipo_dato = ${tipo_dato} WHERE id_ditta = 1`);
  const id = await fillIn(1001, { attribute: { id_attr_cfg: 81, tipo_dato, values: [{ id_cfg_tab: null, valore }] } });
  expect((await readContent(db, 1001, id)).attribute!.values.map(({ descrizione }) => descrizione)).toEqual([shown]);
  await qst_inviaQuestionarioCompilato(db, id);
  expect(received(onServer()).map(({ attr_cfg }) => attr_cfg)).toEqual([String(valore)]);
});

test('an untidy reply is not taken for a change, and what comes twice is there and is sent once', async () => {
  const changes = async () => (await db.select<{ count: number }>(sql`SELECT total_changes() AS count`))[0]!.count;
  await qst_syncQuestionariPerDitta(db, 1);
  const before = await changes();
  address.value = serverAddress(['otherwise']);
  await qst_syncQuestionariPerDitta(db, 1);
  expect(await changes()).toBe(before);
  address.value = serverAddress(['talkative']);
  await qst_syncQuestionariPerDitta(db, 1);
  await qst_inviaQuestionarioCompilato(db, await fillIn(1001));
  expect(received(onServer())).toMatchObject([{ attr_cfg: '810,811', risposte: { length: 5 } }]);
});

test('one that the server refuses stays, and is reported', async () => {
  await insert(db, 'pratiche_t', [{ ...aCase, numero: '2026/7' }]);
  const id = await fillIn(1003, { caseId: 7, note: '#erp-error' });
  expect(await qst_inviaQuestionariCompilatiPratiche(db, 1)).toEqual([expect.stringMatching(/2026\/7\n.*Consegna chiavi.*\nQuestionario chiuso/s)]);
  expect((await qst_getQuestionariPratica(db, 7)).map((row) => [row.id_quest_compila, row.id_comp_mrv])).toEqual([[id, null]]);
});

test('a questionnaire that is open in its form keeps its questions when the server withdraws it', async () => {
  const form = { questionnaire: WITHDRAWN };
  openForms.add(form);
  const before = await readContent(db, WITHDRAWN);
  await qst_syncQuestionariPerDitta(db, 1);
  expect(await readContent(db, WITHDRAWN)).toEqual(before);
  openForms.delete(form);
  await qst_syncQuestionariPerDitta(db, 1);
  await expect(readContent(db, WITHDRAWN)).rejects.toThrow(text('mob.G_NoData'));
});

test('new questionnaires have the new questions, while one that was filled in before keeps its own until it is sent', async () => {
  const questions = async (id?: number) => (await readContent(db, 1003, id)).questions.map(({ testo_r, scelte }) => `${testo_r} ${scelte.length}`);
  const { fetch } = globalThis;
  const change = (text: string) => vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) =>
    new Response((await (await fetch(...request)).text()).replace('Le chiavi sono state consegnate?', text)));
  const [old] = await questions();
  const id = await fillIn(1003);
  change('Quante chiavi?');
  await qst_syncQuestionariPerDitta(db, 1);
  expect([await questions(), await questions(id)]).toEqual([['Quante chiavi? 2'], [old]]);
  const second = await fillIn(1003, { note: 'Nuove' });
  await fillIn(1003, { id, note: 'Corretto' });
  change('Quali chiavi?'); // there are unsent answers to two sets already
  await qst_syncQuestionariPerDitta(db, 1);
  expect([await questions(), await questions(id)]).toEqual([['Quante chiavi? 2'], [old]]);
  for (const each of [id, second]) await qst_inviaQuestionarioCompilato(db, each);
  expect(received(onServer())).toMatchObject(['Corretto', 'Nuove'].map((note) => ({ note, risposte: [{ id_scelta: 1003000 }] })));
  await qst_syncQuestionariPerDitta(db, 1);
  expect([await questions(), await db.select(sql`SELECT 1 FROM quest_scelte WHERE id_scelta < 0`)]).toEqual([['Quali chiavi? 2'], []]);
});

test('a questionnaire that the server no longer has stays until it is sent, but no new one can be begun', async () => {
  const id = await fillIn(WITHDRAWN);
  const offered = async () => (await qst_getQuestCompilabiliNoWorkflow(db, 1)).some(({ id_questionario }) => id_questionario === WITHDRAWN);
  const listed = async () => (await qst_getQuestionariCompilati(db, 1, 0, 50)).map((row) => row.id_quest_compila);
  expect(await offered()).toBe(true);
  await qst_syncQuestionariPerDitta(db, 1);
  expect([await offered(), await listed()]).toEqual([false, [id]]);
  await attach(id, 'a.jpg', '#refuse');
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('a.jpg');
  await qst_syncQuestionariPerDitta(db, 1);
  await db.run(sql`UPDATE quest_compila_all SET descrizione = 'Porta'`);
  expect(await qst_inviaQuestionariCompilatiPratiche(db, 1)).toEqual([]);
  await qst_syncQuestionariPerDitta(db, 1);
  expect([await listed(), received(onServer()).map(({ files }) => files.length)]).toEqual([[], [1]]);
});

test('if the case is no longer on the device, its questionnaire is with the others, and goes out with its case', async () => {
  await insert(db, 'pratiche_t', [aCase]);
  await insert(db, 'pratica_quest', [{ id_pratica: 7, id_questionario: 1003 }]);
  const id = await fillIn(1003, { caseId: 7 });
  expect([(await qst_getQuestionariPratica(db, 7)).length, (await qst_getQuestionariCompilati(db, 1, 0, 50)).length]).toEqual([1, 0]);
  await db.run(sql`DELETE FROM pratiche_t`);
  expect((await qst_getQuestionariCompilati(db, 1, 0, 50)).map((row) => row.id_quest_compila)).toEqual([id]);
  expect(await qst_inviaQuestionariCompilatiPratiche(db, 1)).toEqual([]);
  expect(received(onServer())[0]!.id_pratica_t).toBe(7);
});

test('two companies with the same attribute, table and type of attachments keep their own', async () => {
  const names = async (id: number) => {
    const { questionnaire } = await readContent(db, id);
    return (await qst_getCfgTabQuestionario(db, questionnaire)('', 0)).records.map(({ descrizione }) => descrizione);
  };
  const all = [['Padiglione D, ala ovest', 'Scala A', 'Scala B'], ['Ingresso', 'Magazzino']];
  expect([await names(1001), await names(2001)]).toEqual(all);
  await qst_syncQuestionariPerDitta(db, 1);
  expect([await names(1001), await names(2001)]).toEqual(all);
  const types = async (company: number) => (await all_getTipiAllPerArea(db, 'QUEST', { company })).map(({ descrizione }) => descrizione);
  expect([await types(1), await types(2)]).toEqual([['Foto', 'Verbali firmati'], ['Foto', 'Altro']]);
  stored('attachmentTypes_QUEST', {}).value = {}; // as an older version of the app leaves it
  expect(await types(2)).toEqual(['Foto', 'Verbali firmati', 'Altro']);
  await qst_syncQuestionariPerDitta(db, 2); // brings nothing new
  expect(await types(2)).toEqual(['Foto', 'Altro']);
});

test('questionnaires have their own types of attachments, also if cases have others with the same ids', async () => {
  await storeTypes(db, 'PRA_T', 1, [{ id_tipo: 1, desc: 'Planimetrie' }]);
  const id = await fillIn(1001);
  await attach(id, 'a.jpg');
  expect(await qst_getAllegatiQuestCompila(db, id)).toMatchObject([{ allegato_tipo: 'Foto' }]);
});

test.each([
  ['*', ['Città alta', 'Padiglione D, ala ovest', 'Scala A', 'Scala B']], ['scala*', ['Scala A', 'Scala B']], ['imp3', ['Scala B']], ['CITTà', ['Città alta']], ['*b', ['Scala B']],
])('the search for "%s" finds %j', async (typed, found) => {
  await insert(db, 'cfg_tab', [{ id_ditta: 1, id_cfg_tab_def: 'IMPQ', id_cfg_tab: 899, codice: 'X', descrizione: 'Città alta' }]);
  const { questionnaire } = await readContent(db, 1001);
  expect((await qst_getCfgTabQuestionario(db, questionnaire)(typed, 0)).records.map(({ descrizione }) => descrizione)).toEqual(found);
});

test.each([
  ['refused', 'QSTN - 1'], ['missing', 'QSTN - 0'], ['lost', 'Connessione fallita'], ['cut-off', 'Connessione fallita'],
] as const)('when a download is %s, the questionnaires stay as they were', async (fault, reason) => {
  const before = await db.select(sql`SELECT * FROM questionari`);
  address.value = serverAddress([fault]);
  await expect(qst_syncQuestionariPerDitta(db, 1)).rejects.toThrow(reason);
  expect(await db.select(sql`SELECT * FROM questionari`)).toEqual(before);
});

test('nobody has to choose a value from an empty table', async () => {
  const isRequired = async () => (await readContent(db, 1001)).attribute!.attribute.obbligatorio;
  expect(await isRequired()).toBe(true);
  await db.run(sql`DELETE FROM cfg_tab WHERE id_ditta = 1`);
  expect(await isRequired()).toBe(false);
});

test('a signature counts only for the answers that it was given for', async () => {
  const id = await fillIn(1005);
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('PDF del questionario non trovato');
  await attach(id, 'PDFPRINT_1005.pdf');
  await db.run(sql`UPDATE quest_compila SET dt_compilazione = ${Date.now() + 5000}`);
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('PDF non firmato');
  await db.run(sql`UPDATE quest_compila SET dt_compilazione = ${Date.now() - 5000}`);
  address.value = serverAddress(['lost=compilaQuestionario']);
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('Connessione fallita');
  address.value = serverAddress();
  await db.run(sql`UPDATE quest_compila_all SET whenlog = whenlog - 1000`);
  await fillIn(1005, { id, note: 'Altre risposte' });
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow('PDF non firmato');
  await attach(id, 'PDFPRINT_1005-2.pdf');
  await qst_inviaQuestionarioCompilato(db, id);
  expect(received(onServer()).map(({ note }) => note)).toEqual(['Altre risposte']);
  await db.run(sql`UPDATE questionari SET layout_piede = NULL`);
  await qst_inviaQuestionarioCompilato(db, await fillIn(1005, { note: 'Senza stampa' })); // nobody could sign it
  expect(received(onServer())).toHaveLength(2);
});

test('answers and attachments are stored together or not at all', async () => {
  const id = await reserveId(db);
  await cacheFolder.write('picked', 'jpg');
  const photo = { id_tipo_allegato: 1, path: 'picked', nome: 'Cabina.jpg', descrizione: 'Cabina' };
  const attachments = [await keepFile(id, photo), await keepFile(id, photo)];
  expect(attachments.map(({ nome_file }) => nome_file)).toEqual(['Cabina.jpg', 'Cabina_1.jpg']);
  await db.run(sql`CREATE TRIGGER full BEFORE INSERT ON quest_compila_all BEGIN SELECT raise(ABORT, 'full'); END`);
  await expect(fillIn(1001, { id, attachments })).rejects.toThrow('full');
  expect(await qst_getQuestionariCompilati(db, 1, 0, 50)).toEqual([]);
  await db.run(sql`DROP TRIGGER full`);
  for (let i = 0; i < 2; i++) expect(await fillIn(1001, { id, attachments })).toBe(id); // again, because the phone closed the app before the form had noted the first time
  await removeFiles(db, attachments);
  expect(await dataFolder.list(`Questionari/${id}`)).toHaveLength(2);
  const [first] = (await readContent(db, 1001, id)).attachments;
  await fillIn(1001, { id, attachments: [{ ...first!, descrizione: 'Porta' }], isSame: true });
  expect([(await readContent(db, 1001, id)).attachments, (await dataFolder.list(`Questionari/${id}`)).length]).toMatchObject([[{ nome_file: 'Cabina.jpg', descrizione: 'Porta' }], 1]);
  expect(await fillIn(1001)).toBeGreaterThan(id);
});

test('a questionnaire is not sent while it is being changed, nor changed once it is sent', async () => {
  await insert(db, 'pratiche_t', [aCase]);
  const id = await fillIn(1003, { caseId: 7, subject: 12 });
  const form = { questionnaire: 1003, id };
  openForms.add(form);
  expect([await qst_inviaQuestionariCompilatiPratiche(db, 1), received(onServer())]).toEqual([[], []]);
  await fillIn(1003, { id });
  openForms.delete(form);
  await qst_inviaQuestionariCompilatiPratiche(db, 1);
  expect(received(onServer())).toMatchObject([{ id_soggetto: 12 }]);
  await expect(fillIn(1003, { id })).rejects.toThrow(text('mob.Doc_inviato'));
});

test('one with corrections that were not saved when the phone closed the app is not sent without them, and says what it waits for', async () => {
  await insert(db, 'pratiche_t', [aCase]);
  const id = await fillIn(1003, { caseId: 7, note: 'Tutte le chiavi' });
  const { draft } = await readContent(db, 1003, id);
  unfinished(1003, id, 7).value = { changed: 1, draft: { ...draft, note: 'Mancano due chiavi' }, values: [], files: [], id };
  expect(await qst_inviaQuestionariCompilatiPratiche(db, 1)).toEqual([expect.stringContaining(text('mob.Qst_Unfinished'))]);
  await expect(qst_inviaQuestionarioCompilato(db, id)).rejects.toThrow(text('mob.Qst_Unfinished')); // the button in the list
  expect(received(onServer())).toEqual([]);
  await db.run(sql`DELETE FROM pratiche_t`); // then it is opened without its case
  expect(unfinished(1003, id).value!.draft.note).toBe('Mancano due chiavi');
  unfinished(1003, id).value = null;
  expect([await qst_inviaQuestionariCompilatiPratiche(db, 1), received(onServer()).length]).toEqual([[], 1]);
});
