import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { dateText, dayOf } from '#base/dates.ts';
import { loadStored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { removeCases } from '#cases/download/purge.ts';
import { downloadCases } from '#cases/download/run.ts';
import { caseWith } from '#cases/list/query.ts';
import { idPra_recuperoConfigurazione } from '#cases/settings.ts';
import { address } from '#core/server/request.ts';
import type { Party } from '#contacts/subject.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { caseWith as onOffice } from '../../../backoffice/cases/demo.ts';
import { workOf, type Work } from '../../../backoffice/installations/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { idImp_caricaImpiantoPratica } from '../load.ts';
import { idImp_getAccordi } from './agreement.ts';
import { isStored, readWork, workOf as workHere, type StoredWork } from './list.ts';
import { rowFrom } from './new-row.ts';
import type { WorkPlace } from './place.ts';
import { workName } from './rules/name.ts';
import { onDay, type WorkRow } from './rules/work-row.ts';
import { idImp_eliminaRicambio, idImp_salvaRicambio } from './save.ts';
import { serialsOf } from './serials.ts';
import { idImp_inviaPraticheArt, inTurn } from './upload.ts';

const CASE = 100_001;
let db: Database;
let place: WorkPlace;
beforeEach(async () => {
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
  place = {
    head: (await caseWith(db, CASE))!, party: {} as Party, settings: { ...await idPra_recuperoConfigurazione(db, 1), RABIL: '' }, node: 1_000_010_003, texts: { installation: '', groups: '', components: '' },
    agreement: undefined,
  };
});

const row = (own: Partial<WorkRow> = {}): WorkRow => ({
  id_pratica_art_app: null, id_pratica_t: CASE, id_pratica_imp_r: place.node, tipo_rigo: 'R', article: { id_articolo: '1001' } as PricedArticle,
  qta: 2, importo: 10 as never, p1: 10 as never, sn_garanzia: 'N', ...own,
}) as WorkRow;

/** Saves or deletes a row, and waits until it is sent. */
const save = (...row: [WorkRow, string[]?]): Promise<void> => idImp_salvaRicambio(db, place.head, ...row).then(() => inTurn(async () => {}));
const remove = (opened: Partial<WorkRow>): Promise<void> => idImp_eliminaRicambio(db, place.head, row(opened)).then(() => inTurn(async () => {}));

const section = async (wanted: string) => (await readWork(db, place)).find(({ type }) => type === wanted)?.rows ?? [];
const stored = async () => await section('R') as readonly StoredWork[];
/** Opens the first row of the case as its list does. */
const opened = async (): Promise<WorkRow> => rowFrom(db, place, (await workHere(db, place.head))[0]!, { id_articolo: '1001' });
const onServerNow = (): unknown[] => workOf(onServer(), CASE).slice(3).map(({ qta, matricole }) => [qta, matricole]);

test('work that is reported without a connection arrives once, also when the answer is lost', async () => {
  address.value = serverAddress(['missing']);
  await save(row(), ['SN-1', '']);
  await save(row({ qta: 7 }));
  const [first, second] = await stored();
  expect([first!.imp_netto_rigo, first!.p2, first!.sn_modificato]).toEqual([18, null, 'S']);
  await remove(second! as Partial<WorkRow>);
  expect(await stored()).toHaveLength(1);

  address.value = serverAddress(['lost-once=inviaPraticheArt']);
  await expect(idImp_inviaPraticheArt(db, 1)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  address.value = serverAddress();
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([]);
  expect([onServerNow(), (await stored())[0]!.sn_modificato]).toEqual([[[2, ['SN-1']]], 'N']);

  await remove(first! as Partial<WorkRow>);
  expect([onServerNow(), await db.select(sql`SELECT 1 FROM pratiche_art_matr`), await stored()]).toEqual([[], [], []]);
});

/** What happens to requests with work. */
const lines = {
  'with a connection': async (url, init) => answer(new Request(url, init)),
  'without a connection': async () => new Response(null, { status: 404 }),
  'on a line that drops before the request': async () => { throw new TypeError('failed'); },
  'on a line that drops before the answer': async (url, init) => answer(new Request(url, init)).then(() => { throw new TypeError('failed'); }),
} satisfies Readonly<Record<string, (url: string, init: RequestInit) => Promise<Response>>>;
type Line = keyof typeof lines;
const on = (line: Line): void => { vi.stubGlobal('fetch', (url: string, init: RequestInit) => lines[url.endsWith('inviaPraticheArt') ? line : 'with a connection'](url, init)); };

type Event = () => Promise<unknown>;
const [lost, dropped] = ['on a line that drops before the answer', 'on a line that drops before the request'] as const;
const enters = (own: Partial<WorkRow>, line: Line = 'with a connection'): Event => async () => { on(line); await save(row({ data_operazione: onDay(Date.now()), ...own })); };
const corrects = (own: Partial<WorkRow>, line: Line = 'with a connection'): Event => async () => { on(line); await save({ ...await opened(), ...own }); };
const deletes = (line: Line = 'with a connection'): Event => async () => { on(line); await remove(await opened()); };
const synchronises = (line: Line = 'with a connection'): Event => async () => { on(line); await idImp_inviaPraticheArt(db, 1).catch(() => {}); };

/** The office corrects the first row that the user has entered, or puts it into a document. */
const office = (change: Partial<Work>): Event => async () => { Object.assign(workOf(onServer(), CASE)[3] ?? {}, change, { whenlog: Date.now() + 5 }); };
const bills = office({ sn_doc_generato: 'S', pratiche_doc: [{ id_pratica_doc: 7, cod_doc: 'FT', nr_doc_web: 5 }] });
const officeDeletes: Event = async () => { workOf(onServer(), CASE).splice(3, 1); };
const at = (hour: number, minute: number): Event => async () => { vi.setSystemTime(new Date().setHours(hour, minute, 0, 0)); };
const colleagueReports: Event = async () => { Object.assign(workOf(onServer(), CASE)[0]!, { id_utente: 3, data_operazione: onDay(Date.now()) }); };

const [two, seventySeven, billed] = [{ qta: 2 }, { qta: 77 }, { sn_doc_generato: 'S' }] as const;
test.each<[what: string, events: readonly Event[], end: readonly Partial<Work>[]]>([
  ['new work has no answer', [enters(two, lost)], [two]],
  ['new work has no answer, and the office corrects it', [enters(two, lost), office(seventySeven)], [seventySeven]],
  ['new work that was begun on the hour has no answer, and the office corrects it, beside other work that never arrives', [at(8, 0), enters(two, lost), at(8, 20), enters({ qta: 3 }, dropped), office({ ...seventySeven, note: 'a' })], [{ ...seventySeven, note: 'a' }, { qta: 3 }]],
  ['new work has no answer, and the office corrects it in a server that keeps only the day', [enters(two, lost), office({ ...seventySeven, data_operazione: dayOf(Date.now()) })], [seventySeven]],
  ['new work has no answer, and both correct the same', [enters(two, lost), office(seventySeven), corrects({ qta: 50 })], [{ qta: 50 }]],
  ['new work has no answer, and both correct something else', [enters(two, lost), office(seventySeven), corrects({ note: 'a' })], [{ ...seventySeven, note: 'a' }]],
  ['new work has no answer, nor has a second request after the office has corrected it', [enters(two, lost), office(seventySeven), corrects({ note: 'a' }, lost), synchronises(lost)], [{ ...seventySeven, note: 'a' }]],
  ['new work has no answer, and the office bills it', [enters(two, lost), bills], [{ ...two, ...billed }]],
  ['new work has no answer, and the office corrects and bills it', [enters(two, lost), office({ ...seventySeven, id_articolo: 1002 }), bills], [{ ...seventySeven, id_articolo: 1002, ...billed }]],
  ['new work has no answer, and the user corrects it after the office has billed it', [enters(two, lost), bills, corrects({ qta: 3 })], [{ ...two, ...billed }]],
  ['new work has no answer, and the user deletes it after the office has billed it', [enters(two, lost), bills, deletes()], [{ ...two, ...billed }]],
  ['new work has never arrived, and a colleague reports his in the same minute', [enters(two, dropped), colleagueReports], [two]],
  ['a correction has no answer', [enters({ qta: 1 }), corrects(two, lost)], [two]],
  ['a correction has no answer, and the office corrects it', [enters({ qta: 1 }), corrects(two, lost), office(seventySeven)], [seventySeven]],
  ['a correction has no answer, and both correct the same', [enters({ qta: 1 }), corrects(two, lost), office(seventySeven), corrects({ qta: 50 })], [{ qta: 50 }]],
  ['a correction has no answer, and both correct something else', [enters({ qta: 1 }), corrects(two, lost), office(seventySeven), corrects({ note: 'a' })], [{ ...seventySeven, note: 'a' }]],
  ['a correction has never arrived', [enters({ qta: 1 }), corrects(two, dropped)], [two]],
  ['the first of two requests has never arrived, and the user takes the second back', [enters({ qta: 1 }, dropped), corrects(two, lost), corrects({ qta: 1 })], [{ qta: 1 }]],
  ['two requests have no answer, and the user takes the second back', [enters({ qta: 1 }, lost), corrects(two, lost), corrects({ qta: 1 })], [{ qta: 1 }]],
  ['the same for work on the case as a whole', [enters({ qta: 1, id_pratica_imp_r: null }, dropped), corrects(two, lost), corrects({ qta: 1 })], [{ qta: 1 }]],
  ['of two equal rows only the second has arrived, and the server keeps no ids of the device', [enters(two, dropped), enters(two, lost), office({ app: 0 })], [two, two]],
  ['the office deletes work that the user corrects twice', [enters(two), officeDeletes, corrects({ qta: 3 }), corrects({ qta: 4 })], [{ qta: 4 }]],
  ['the user deletes new work without an answer', [enters(two, lost), deletes()], []],
  ['the user deletes new work that has never arrived, and the office bills what it has', [enters(two, dropped), deletes(lost), bills], []],
  ['the user deletes new work that the server refuses', [enters({ note: '#refuse' }, lost), deletes()], []],
])('both sides have the last word of each: %s', async (_, events, end) => {
  onTestFinished(() => { vi.useRealTimers(); });
  for (const event of events) await event();
  await synchronises()();
  const there = workOf(onServer(), CASE).slice(3);
  expect(there).toMatchObject(end);
  expect(await db.select(sql`SELECT * FROM pratiche_art ORDER BY id_pratica_art`)).toMatchObject(end.map((row, i) => ({ ...row, id_pratica_art: there[i]!.id_pratica_art, sn_modificato: 'N' })));
});

test('work that is saved as it was opened is not sent again: what the office has deleted stays deleted', async () => {
  for (const event of [enters({ ...two, cod_deposito: 'A', des_deposito: 'Main' }), officeDeletes, corrects({})]) await event();
  expect(onServerNow()).toEqual([]);
});

test.each(['Australia/Sydney', 'Europe/Athens', 'America/New_York'])('work has the same day here in %s and at the office in Rome', async (zone) => {
  onTestFinished(() => { vi.unstubAllEnvs(); });
  const late = (day: number): number => new Date(2026, 0, day, 23, 59).getTime();
  vi.stubEnv('TZ', zone);
  await save(row({ data_operazione: onDay(late(15)) }));
  vi.stubEnv('TZ', 'Europe/Rome');
  expect(dateText(workOf(onServer(), CASE)[3]!.data_operazione as number)).toBe('15/01/2026');
  await office({ data_operazione: dayOf(late(16)) })();
  vi.stubEnv('TZ', zone);
  await idImp_caricaImpiantoPratica(db, place.head);
  expect(dateText((await stored())[0]!.data_operazione!)).toBe('16/01/2026');
});

test('an installation says which work keeps it from being refreshed, and what the server refuses does not', async () => {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => (url.endsWith('inviaPraticheArt') ? new Response(null, { status: 502 }) : answer(new Request(url, init))));
  await save(row({ note: '#refuse' }));
  await expect(idImp_caricaImpiantoPratica(db, place.head)).rejects.toThrow('#refuse: ');
  on('with a connection');
  expect((await idImp_caricaImpiantoPratica(db, place.head)).notice).toBeUndefined();
  expect((await stored()).map(({ note }) => note)).toEqual(['#refuse', null]);
});

const [note, three] = [{ note: 'Chiave' }, { qta: 3, matricole: ['SN-1', 'SN-2', 'SN-3'] }];
test.each((Object.keys(lines) as Line[]).flatMap((line) => [
  ['adds a note', line, three, note, { ...note, qta: 3, imp_netto_rigo: 27 }, three.matricole],
  ['adds a note to a row that stays open during a download', line, three, note, { ...note, qta: 3, imp_netto_rigo: 27 }, three.matricole],
  ['changes the price', line, { ...note, qta: 3 }, { importo: 20 as never }, { ...note, qta: 2, imp_netto_rigo: 36 }, ['SN-1', 'SN-2']],
  ['changes the same', line, { qta: 3 }, { qta: 5 }, { qta: 5, imp_netto_rigo: 45 }, ['SN-1', 'SN-2']],
] as const))('the user %s %s after the office has corrected the row: only what he has changed replaces something', async (what, line, office, user, end, serials) => {
  const there = workOf(onServer(), CASE);
  const here = async () => (await stored()).find(({ id_pratica_art }) => id_pratica_art === there[3]!.id_pratica_art)!;
  const open = async (): Promise<WorkRow> => rowFrom(db, place, await here(), { id_articolo: '1001' });
  /** Saves a row as its form does, which asks for the serial number of each piece. */
  const saveForm = async (form: WorkRow): Promise<void> => {
    const known = await serialsOf(db, form.id_pratica_art_app);
    await save(form, Array.from({ length: form.qta! }, (_, i) => known[i] ?? ''));
  };
  await save(row(), ['SN-1', 'SN-2']);
  const form = await open();
  there[3] = { ...there[3]!, ...office, whenlog: Date.now() + 5 };
  if (what.includes('download')) await idImp_caricaImpiantoPratica(db, place.head);
  on(line);
  await saveForm({ ...form, ...user });
  await saveForm({ ...await open(), info_1: 'Due' });
  on('with a connection');
  await loadStored(); // the app has been started again
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([]);
  expect(there[3]).toMatchObject({ ...end, info_1: 'Due', matricole: serials });
  expect(await here()).toMatchObject({ ...end, info_1: 'Due', sn_modificato: 'N' });
});

test('a change that the server refuses stays when the installation is loaded, with what the office has corrected in the row since', async () => {
  await save(row());
  const there = workOf(onServer(), CASE);
  const here = async () => (await stored()).find(({ id_pratica_art }) => id_pratica_art === there[3]!.id_pratica_art)!;
  address.value = serverAddress(['refused=inviaPraticheArt']);
  await save(row({ id_pratica_art_app: (await here()).id_pratica_art_app, qta: 5 }));
  there[3] = { ...there[3]!, note: 'Chiave', whenlog: Date.now() + 5000 };
  for (const _ of [1, 2]) await idImp_caricaImpiantoPratica(db, place.head);
  expect(await here()).toMatchObject({ qta: 5, note: 'Chiave', sn_modificato: 'S' });
  address.value = serverAddress();
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([]);
  expect(there[3]).toMatchObject({ qta: 5, note: 'Chiave' });
});

test('work that has arrived although a gateway reports an error is not there twice when the installation is loaded', async () => {
  await idImp_caricaImpiantoPratica(db, place.head);
  const before = (await stored()).length;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    return url.endsWith('inviaPraticheArt') ? new Response(null, { status: 502 }) : response;
  });
  await save(row());
  await idImp_caricaImpiantoPratica(db, place.head);
  expect([onServerNow().length, (await stored()).length]).toEqual([1, before + 1]);
});

test('work on a case that the office takes away meanwhile brings the case back, and arrives once', async () => {
  await save(row());
  const known = await opened();
  const taken = onOffice(onServer(), CASE)!;
  taken.gone = true;
  await downloadCases(db, 1, { subjects: false });
  expect(await caseWith(db, CASE)).toBeUndefined();
  await save({ ...known, qta: 3 });
  await save(row({ qta: 7 }));
  expect(await downloadCases(db, 1, { subjects: false })).toEqual([expect.stringContaining(place.head.titolo!)]);
  delete taken.gone;
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([]);
  expect(onServerNow()).toEqual([[3, []], [7, []]]);
});

test('a row that stays open while its case leaves the device is still changed and deleted on the server', async () => {
  await save(row());
  const before = { ...await opened(), id_pratica_art: null }; // it was opened before the server had it
  const leave = (): Promise<void> => removeCases(db, [{ id: CASE, key: place.head.id_pra_t_app }]);
  await leave();
  await save({ ...before, qta: 3 });
  expect([onServerNow(), (await stored()).length]).toEqual([[[3, []]], 1]);
  await leave();
  await downloadCases(db, 1, { subjects: false });
  await idImp_caricaImpiantoPratica(db, place.head); // the row has another id here now
  await save({ ...before, qta: 4 });
  expect(onServerNow()).toEqual([[4, []]]);
  await leave();
  await remove(before);
  expect(onServerNow()).toEqual([]);
});

test('what the server refuses is named and stays for the next time, and stops nothing else', async () => {
  address.value = serverAddress(['missing']);
  for (const note of ['#refuse', 'Buona', '#erp-error']) await save(row({ note }));
  address.value = serverAddress();
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([expect.stringContaining('#refuse'), expect.stringContaining('#erp-error')]);
  expect((await stored()).map(({ note, sn_modificato }) => [note, sn_modificato])).toEqual([['#refuse', 'S'], ['Buona', 'N'], ['#erp-error', 'S']]);

  await db.run(sql`UPDATE pratiche_art SET note = NULL, sn_modificato = 'S'`);
  await db.run(sql`INSERT INTO articoli (id_az_mrv, id_articolo, descr_art) VALUES (1, 1001, 'Trapano')`);
  address.value = serverAddress(['refused=inviaPraticheArt']);
  expect(new Set(await idImp_inviaPraticheArt(db, 1))).toEqual(new Set(['Trapano: Richiesta rifiutata']));
});

test('a row that the user changes while it is being sent is sent again at once', async () => {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    await db.run(sql`UPDATE pratiche_art SET qta = 3, whenlog = 9e15 WHERE qta = 2`);
    return response;
  });
  await save(row());
  expect([onServerNow(), (await stored())[0]!.sn_modificato]).toEqual([[[3, []]], 'N']);
});

test('a row that the user deletes while it is being sent is deleted on the server, too', async () => {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    const [sent] = await stored();
    if (sent && !sent.id_pratica_art) await idImp_eliminaRicambio(db, place.head, row(sent as Partial<WorkRow>));
    return response;
  });
  await save(row());
  expect(await stored()).toEqual([]);
  await idImp_inviaPraticheArt(db, 1);
  expect([onServerNow(), await db.select(sql`SELECT 1 FROM pratiche_art`)]).toEqual([[], []]);
});

test('new work that the user deletes while the app asks what has become of other work is never sent', async () => {
  await save(row());
  on('without a connection');
  await save({ ...await opened(), qta: 3 });
  await save(row({ qta: 7 }));
  const sent: unknown[] = [];
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const unsent = (await stored()).find(({ qta }) => qta === 7);
    if (url.endsWith('getImpiantoByIdPratica') && unsent) await idImp_eliminaRicambio(db, place.head, row(unsent as Partial<WorkRow>));
    if (url.endsWith('inviaPraticheArt')) sent.push(...(JSON.parse(init.body as string) as { docIn: [{ pratiche_art: Work[] }] }).docIn[0].pratiche_art.map(({ qta }) => qta));
    return answer(new Request(url, init));
  });
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([]);
  expect([sent, await db.select(sql`SELECT qta FROM pratiche_art`)]).toEqual([[3], [{ qta: 3 }]]);
});

const agreement = (cod_doc: string, dt_ord: number, nr_doc_erp: number) =>
  ({ id_ditta: 1, id_sogg: place.head.id_soggetto, id_doc_erp: `0${nr_doc_erp}`, cod_doc, dt_ord, nr_doc_erp });

test('the first rule that finds a document of the customer decides on the agreement, and the newest document counts', async () => {
  await db.run(sql`DELETE FROM cfg_doc_accordi`);
  await insert(db, 'cfg_doc_accordi', [
    { id_cfg_doc_accordi: 1, id_ditta: 2, cod_doc_erp: 'AC2' }, { id_cfg_doc_accordi: 5, id_ditta: 1, cod_doc_erp: 'AC1', cls1: 10 },
    { id_cfg_doc_accordi: 6, id_ditta: 1, cod_doc_erp: 'AC3', sn_da_pratica: 'S' }, { id_cfg_doc_accordi: 7, id_ditta: 1, cod_doc_erp: 'AC2' },
  ]);
  await insert(db, 'documenti', [agreement('AC2', 5, 1), agreement('AC2', 9, 2), agreement('AC2', 9, 3), agreement('AC3', 9, 4), { ...agreement('AC2', 99, 5), id_ditta: 2 }]);
  const found = async (own = {}) => (await idImp_getAccordi(db, { ...place.head, ...own }))?.nr_doc_erp;
  expect(await found({ id_cls1: 11, id_cls1_padre: 10 })).toBe(3);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: CASE, id_doc_erp: 4 }]);
  expect([await found(), await found({ id_soggetto: null, id_prospect: 7 })]).toEqual([4, undefined]);
  await insert(db, 'documenti', [agreement('AC1', 1, 6)]);
  expect([await found({ id_cls1: 11, id_cls1_padre: 10 }), await found({ id_cls1: 12 })]).toEqual([6, 4]);
});

test('a row of the agreement is listed until work on this part of this case uses it, which has its text and never disappears', async () => {
  await insert(db, 'documenti', [agreement('CON', 1, 1)]);
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE cod_doc = 'CON'`);
  await insert(db, 'documenti_r', [
    { id_testa_app: document!.id_app, id_articolo: '1001', id_rigo_erp: 31, qta: 2 as never, unitario: 50 as never, p1: 10 as never, p4: 10 as never, des_artsos: 'As agreed' },
    { id_testa_app: document!.id_app, id_articolo: '1004', id_rigo_erp: 32 },
  ]);
  await insert(db, 'attributi', [{ id_az_mrv: 1, area: 'art', id_oggetto: '1001', cod_cls: 'C1', codice: '1' }]);
  place = { ...place, agreement: document };
  const listed = async () => (await section('ACCORDO')).map((row) => [isStored(row), workName(row), row.imp_netto_rigo]);
  expect(await listed()).toEqual([[false, 'As agreed', 81]]);
  await save(row({ rif_id_doc_r: 31, id_pratica_imp_r: 1 }));
  await save(row({ rif_id_doc_r: 31, id_pratica_t: 100_005 }));
  expect(await listed()).toEqual([[false, 'As agreed', 81]]);
  await save(await rowFrom(db, place, (await section('ACCORDO'))[0]!, { id_articolo: '1001' }));
  expect([await listed(), await stored()]).toEqual([[[true, 'As agreed', 90]], []]);
  expect(workOf(onServer(), CASE).at(-1)).toMatchObject({ des_art_sost: 'As agreed', rif_id_doc_r: 31 });
  place = { ...place, agreement: undefined };
  expect([await listed(), await stored()]).toEqual([[], [expect.objectContaining({ rif_id_doc_r: 31 })]]);
});

test.each(['new', 'changed'])('a %s row is changed while it is being sent, then the line is gone and the office corrects the rest: both stay', async (kind) => {
  if (kind === 'changed') await save(row({ qta: 1 }));
  let done = false;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (done) throw new TypeError('failed');
    if (!url.endsWith('inviaPraticheArt')) return answer(new Request(url, init));
    done = true;
    const [now] = await stored();
    void idImp_salvaRicambio(db, place.head, row({ ...now as Partial<WorkRow>, note: 'mine' }));
    await new Promise((resolve) => setTimeout(resolve, 50));
    return answer(new Request(url, init));
  });
  await save(row({ ...kind === 'changed' && await opened(), qta: 2 }));
  await inTurn(async () => {}); await inTurn(async () => {});
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => answer(new Request(url, init)));
  const there = workOf(onServer(), CASE);
  expect(there[3]).toMatchObject({ qta: 2, note: null });
  there[3] = { ...there[3]!, qta: 77, whenlog: Date.now() + 5 };
  expect(await idImp_inviaPraticheArt(db, 1)).toEqual([]);
  expect(there[3]).toMatchObject({ qta: 77, note: 'mine' });
});
