import { beforeEach, expect, test, vi } from 'vitest';
import { unsentWork } from '#core/company/unsent.ts';
import { idOrd_updateDataSync } from '#core/last-sync.ts';
import type { Database } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { addCase, addNote, caseIds, changeCase, startStep, subjectFields } from '../../../backoffice/cases/demo.ts';
import { change } from '../../../backoffice/contacts/people.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { idPra_getPraticheDoc } from '../detail/documents.ts';
import { refreshCase } from '../detail/refresh.ts';
import { isLeftBehind } from '../detail/unsettled.ts';
import { caseWith } from '../list/query.ts';
import { idPra_salvaNuovaPratica } from '../edit/save-case.ts';
import { idPra_cambiaStatoLettura } from '../upload/read-marks.ts';
import { sendCase } from '../upload/send.ts';
import { askForCases, storeCases } from './cases.ts';
import { removeCases } from './purge.ts';
import { downloadCases } from './run.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
});

const server = (url: string, init?: RequestInit): Promise<Response> => answer(new Request(url, init));
const first = async <T>(query: Query): Promise<T> => Object.values((await db.select<Record<string, T>>(query))[0]!)[0]!;

/** Downloads the cases of a company, and notes the time as every synchronisation does. */
async function download(company = 1, since?: number): Promise<string[]> {
  const begun = Date.now();
  const kept = await downloadCases(db, company, { since, subjects: false });
  await idOrd_updateDataSync(db, company, '_PRCR', begun);
  return kept;
}

const tables = ['pratiche_t', 'pratiche_r', 'pratiche_note', 'pratica_quest', 'pratiche_doc', 'pra_contatti', 'workflow_t', 'workflow_r', 'workflow_link', 'allegato_tipo'];
/** All cases with everything that belongs to them, without times and local keys. */
async function content(): Promise<string[]> {
  const rows = await Promise.all(tables.map(async (table) => (await db.select<object>({ text: `SELECT * FROM ${table}`, params: [] })).map((row) =>
    JSON.stringify({ table, ...row, last_update: 0, id_pra_t_app: 0, id_pra_r_app: 0, id_app_note: 0, id_pra_contatto: 0, id_pratica_doc_app: 0 }))));
  return rows.flat().sort();
}

test('the first download brings all cases, the next one only what has changed', async () => {
  await download();
  expect(await first(sql`SELECT count(*) FROM pratiche_t JOIN pratiche_r USING (id_pratica_t) WHERE id_ditta = 1 AND pratiche_r.stato = 'A'`)).toBe(44); // one has no step
  const since = Date.now() - 1;
  changeCase(onServer(), 100_005, (one) => {
    one.fields = { ...one.fields, titolo: 'Cambiata' };
    addNote(onServer(), startStep(onServer(), one, { titWf: 'Ritorno', user: 3 }), { note: 'Portare la scala', pub: 'S', dt_ini: 1 });
  });
  changeCase(onServer(), 100_006, (one) => { one.gone = true; });
  const asked = vi.fn<typeof server>(server);
  vi.stubGlobal('fetch', asked);
  await download(1, since);
  expect(asked).toHaveBeenCalledTimes(2); // the ids, and the changed case
  expect(await db.select(sql`
    SELECT titolo, titolo_wf_r, n.note FROM pratiche_t JOIN pratiche_r USING (id_pratica_t) JOIN pratiche_note n USING (id_pra_r_app) WHERE id_pratica_t = 100005`))
    .toEqual([{ titolo: 'Cambiata', titolo_wf_r: 'Ritorno', note: 'Portare la scala' }]);
  expect(await first(sql`SELECT count(*) FROM pratiche_t WHERE id_pratica_t = 100006`)).toBe(0);
});

/** What the user can do to a case without a connection. */
const edits: Readonly<Record<string, Query>> = {
  'a new title': sql`INSERT INTO pratiche_t_log (id_pra_t_app, tipo_dato, whenlog) SELECT id_pra_t_app, 'titolo', 1 FROM pratiche_t WHERE id_pratica_t = 100001`,
  'a step': sql`INSERT INTO pratiche_r (id_pratica_t, progressivo, dt_incarico, stato) VALUES (100001, 9, 1, 'A')`,
  'a note': sql`
    INSERT INTO pratiche_note (id_pra_r_app, id_pratica_r, note, tp_mod) SELECT id_pra_r_app, id_pratiche_r, 'Mia', 'I' FROM pratiche_r WHERE id_pratica_t = 100001`,
};

test.each(Object.keys(edits))('%s that is not sent yet survives every download, also when the server no longer lists the case', async (edit) => {
  await download();
  await db.run(sql`UPDATE pratiche_t SET titolo = 'Mio titolo' WHERE id_pratica_t = 100001`);
  await db.run(edits[edit]!);
  const before = await content();
  const title = (): Promise<string> => first(sql`SELECT titolo FROM pratiche_t WHERE id_pratica_t = 100001`);
  await download();
  expect(await content()).toEqual(before);

  // once it is sent, the next download brings the server's copy, although nothing has changed there
  const withEdit = await db.export();
  for (const table of ['pratiche_t_log', 'pratiche_note', 'pratiche_r']) await db.run({ text: `DELETE FROM ${table}`, params: [] });
  await download(1, Date.now());
  expect(await title()).not.toBe('Mio titolo');

  await db.import(withEdit);
  const head = (await caseWith(db, 100_001))!;
  expect(await isLeftBehind(db, head)).toBe(false);
  changeCase(onServer(), 100_001, (one) => { one.gone = true; });
  expect(await download(1, Date.now())).toEqual([expect.stringContaining('Mio titolo')]);
  expect(await title()).toBe('Mio titolo');
  expect(await isLeftBehind(db, head)).toBe(true); // the user is asked about it when he opens it
  await removeCases(db, [{ id: 100_001, key: head.id_pra_t_app }]);
  expect(await unsentWork(db)).toEqual([]);
});

test('a case that the user changes and sends while it is being downloaded keeps the newer content', async () => {
  await download();
  const older = await askForCases(db, 1, [100_001, 100_002]);
  await db.run(sql`UPDATE pratiche_t SET titolo = 'Nuovo' WHERE id_pratica_t = 100001`);
  expect(await storeCases(db, older)).toEqual([100_002]);
});

test('reading marks come from the server, but one that was not sent yet stays', async () => {
  await download();
  await db.run(sql`UPDATE pratiche_t SET letta = 1766448000000, notifica = 0 WHERE id_pratica_t = 100001`);
  changeCase(onServer(), 100_001, () => {});
  changeCase(onServer(), 100_002, (one) => { one.fields = { ...one.fields, letta: 0 }; });
  await download(1, 1);
  expect(await db.select(sql`SELECT letta, notifica FROM pratiche_t WHERE id_pratica_t <= 100003 AND id_ditta = 1 ORDER BY id_pratica_t`))
    .toEqual([{ letta: 1766448000000, notifica: 0 }, { letta: 0, notifica: 0 }, { letta: 1, notifica: 0 }]);
});

test.each([['the list', 'S'], ['a block', 'N']])('a case that is opened while %s of cases is on its way stays read', async (_, prope) => {
  await download();
  const letta = (): Promise<number> => first(sql`SELECT letta FROM pratiche_t WHERE id_pratica_t = 100001`);
  let isOpened = false;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await server(url, init);
    if (!isOpened && (init.body as string).includes(`"prope":"${prope}"`)) {
      isOpened = true;
      await idPra_cambiaStatoLettura(db, { id_pratica_t: 100_001, id_ditta: 1 }, true);
      await vi.waitUntil(async () => await letta() === 1); // the server knows it
    }
    return response;
  });
  await download(1, prope === 'S' ? Date.now() : undefined);
  expect(await letta()).toBe(1);
});

test.each([['first', undefined], ['later', 1]])('cases that come while the list of a %s download is on its way stay, although it doesn’t name them', async (_, since) => {
  await download();
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const list = await server(url, init);
    vi.stubGlobal('fetch', server);
    await sendCase(db, await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Aperta qui', id_soggetto: '104' }));
    await storeCases(db, await askForCases(db, 1, [addCase(onServer(), { titolo: 'Da una notifica' }).id]));
    return list;
  });
  await download(1, since);
  expect(await first(sql`SELECT count(*) FROM pratiche_t`)).toBe(caseIds(onServer()).length);
});

/** What can arrive instead of an answer. */
const troubles: readonly ((answer: Response) => Promise<Response>)[] = [
  async () => { throw new TypeError('Failed to fetch'); },
  async (answer) => new Response((await answer.text()).slice(0, -9)),
  async () => Response.json({ respratiche: { errmsg: 'No' } }),
  async () => Response.json({ respratiche: {} }),
  async () => new Response(null, { status: 404 }),
];

test('a case whose prospect has become a customer stays with him when its documents are refreshed, although the server still names the prospect', async () => {
  const id = addCase(onServer(), subjectFields(onServer(), 'P', '71')).id;
  change(onServer(), 'P', '71', { gone: true, customer: '104' });
  await refreshCase(db, 1, id);
  await idPra_getPraticheDoc(db, (await caseWith(db, id))!);
  expect(await caseWith(db, id)).toMatchObject({ id_soggetto: '104', id_prospect: null });
});

test('wherever a download breaks off, no case is lost, and the next one completes it', async () => {
  await download(2);
  await download();
  for (const id of [100_001, 100_030]) changeCase(onServer(), id, (one) => { one.fields = { ...one.fields, titolo: 'Cambiata' }; });
  changeCase(onServer(), 100_002, (one) => { one.gone = true; });
  const before = await db.export();
  await download();
  const complete = await content();
  for (const [kind, trouble] of troubles.entries()) {
    for (let broken = 1; broken <= 4; broken++) {
      await db.import(before);
      let calls = 0;
      vi.stubGlobal('fetch', async (url: string, init: RequestInit) => (++calls === broken ? trouble(await server(url, init)) : server(url, init)));
      const isBroken = await download().then(() => false, () => true);
      expect({ kind, broken, isBroken }).toEqual({ kind, broken, isBroken: kind !== 3 || broken === 1 }); // an empty record is no list of cases, but may be an empty block
      expect(await first(sql`SELECT count(*) FROM pratiche_t`)).toBeGreaterThanOrEqual(50);
      vi.stubGlobal('fetch', server);
      await download(1, kind === 3 ? Date.now() : undefined);
      expect(await content()).toEqual(complete);
    }
  }
});
