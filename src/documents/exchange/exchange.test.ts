import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert, update, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { deleteDocument } from '#document-editor/delete-document.ts';
import { answer } from '../../../backoffice/answer.ts';
import { vatId } from '../../../backoffice/documents/configuration.ts';
import { changeDocument, documentIds, documentWith, isGone } from '../../../backoffice/documents/demo.ts';
import { filesOf } from '../../../backoffice/documents/files.ts';
import { mailsOf } from '../../../backoffice/documents/mails.ts';
import { toErp } from '../../../backoffice/documents/sending.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { answerAlerts } from '../../../test/alerts.ts';
import { amount } from '../../../test/amount.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { headerWith } from '../../../test/order.ts';
import { signOrder, writeOrder } from '../../../test/orders.ts';
import { idO_inserisciAllegatoDocumento } from '../attachments.ts';
import { orderOf, type DocumentHeader } from '../header.ts';
import { follow } from '../of-person.ts';
import type { PlainDraft } from '../rows/draft.ts';
import { idO_apriRighePerArticolo } from '../rows/open-stored.ts';
import { idO_salvaRigaNoTC } from '../rows/save-plain.ts';
import { withPrice } from '../rules/row-prices.ts';
import { saveHeader } from '../save-header.ts';
import { documentFolder } from '../storage/folders.ts';
import { changeOrders } from '../storage/merge.ts';
import { readNotes, writeNotes } from '../storage/notes.ts';
import type { DocumentRecord } from '../storage/record.ts';
import { idO_AggiornaTestaDoc } from '../totals.ts';
import { documentArea } from './area.ts';
import { decideOnDeleted } from './deleted-orders.ts';
import { downloadDocuments } from './download.ts';
import { idO_getInfoAz } from './information.ts';
import { tellLateChanges } from './late-changes.ts';
import { sendDocument } from './send-one.ts';
import { idO_setStatoDoc } from './state.ts';
import { idO_inviaAllegatiDocNonSincronizzati } from './waiting-files.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await documentsFolder.clear();
  answerAlerts();
  await logIn(db);
  await idO_getInfoAz(db);
  await replaceSettings(db, { FCDOC: 'ORD' }, 1); // other documents of the ERP come without their rows
});
afterEach(() => { vi.unstubAllGlobals(); }); // other tests in Node have no screen

const DAY = 86_400_000;

/** The orders that the server has from the device. */
function orders() {
  const who = onServer();
  return [...documentIds(who).keys()].filter((id) => !isGone(who, id)).map((id) => documentWith(who, id)!).filter(({ cod_doc }) => cod_doc === 'VEN');
}

/** How often the server has the order, its rows, its files and its mails. */
function there() {
  const who = onServer();
  const own = orders();
  return { documents: own.length, rows: own.flatMap(({ righe }) => righe ?? []).length, files: filesOf(who, 500_001).map(({ name }) => name).toSorted().join(' '), mails: mailsOf(who).length };
}

/** The same on the device. */
async function here(id: number) {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE cod_doc = 'VEN'`);
  const count = async (rows: ReturnType<typeof sql>) => (await db.select<{ n: number }>(sql`SELECT count(*) AS n FROM ${rows}`))[0]!.n;
  return {
    documents: await count(sql`documenti WHERE cod_doc = 'VEN'`), sameId: document?.id_app === id,
    rows: await count(sql`documenti_r WHERE id_testa_app = ${id}`), sizes: await count(sql`documenti_r_tg JOIN documenti_r USING (id_rigo_app) WHERE id_testa_app = ${id}`),
    notes: (await readNotes(id)).length, photos: await count(sql`documenti_all WHERE id_doc_testa = ${id}`),
    signed: document ? (await documentsFolder.list((await documentFolder(document)).prints)).filter(({ name }) => name === 'order.pdf').length : 0,
  };
}

const whole = { documents: 1, sameId: true, rows: 2, sizes: 4, notes: 1, photos: 1, signed: 1 };
const none = { documents: 0, sameId: false, rows: 0, sizes: 0, notes: 0, photos: 0, signed: 0 };
const taken = { documents: 1, rows: 2, files: 'order.pdf photo.jpg', mails: 1 };

const answers = [
  ['its own id', '', taken],
  ['a remark', '#remark', { ...taken, mails: 0 }],
  ['an error of the ERP', '#erp-error', { ...taken, mails: 0 }],
  ['an ERP id', '#to-erp', taken],
  ['an ERP id and a copy', '#copy', taken],
  ['the wish to send it again', '#resync', taken],
  ['nothing at first', '#lost', taken],
  ['a refusal of the files', '#no-files', { ...taken, files: '' }],
  ['a refusal', '#refuse', { documents: 0, rows: 0, files: '', mails: 0 }],
  ['that the user may not send', '#not-allowed', { documents: 0, rows: 0, files: '', mails: 0 }],
] as const;

test.each(answers)('the server answers an order with %s: it is there once, and stays on the device until nothing is unsent', async (_, word, expected) => {
  const id = await writeOrder(db, `Deliver early ${word}`, { tentato_invio: 'S', dt_ord: Date.now() - 40 * DAY });
  const synchronise = (since?: number) => documentArea.run(db, 1, since);
  await synchronise();
  if (word === '#lost') await synchronise(Date.now() - 1000);
  expect([there(), await here(id)]).toEqual([expected, whole]);
  const [sent] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  expect(await db.select(sql`SELECT DISTINCT id_testa_mrv AS id FROM documenti_r WHERE id_testa_app = ${id}`)).toEqual([{ id: sent!.id_mrv }]);
  expect(await db.select(sql`SELECT id_doc_mrv AS id FROM pratiche_doc WHERE id_doc_app = ${id}`)).toEqual([{ id: sent!.id_mrv }]);

  for (const since of [Date.now() - 1000, undefined]) { // the next download, and a full one
    await synchronise(since);
    expect([there(), await here(id)]).toEqual([expected, whole]);
  }

  await db.run(sql`UPDATE documenti SET modificato_sn = 'S', cod_pag = 'NEW' WHERE id_app = ${id}`);
  await replaceSettings(db, { DAPPD: '30' }, 1);
  await synchronise();
  expect([await here(id), await db.select(sql`SELECT cod_pag FROM documenti WHERE id_app = ${id}`)]).toEqual([whole, [{ cod_pag: 'NEW' }]]);

  await db.run(sql`UPDATE documenti SET modificato_sn = 'N' WHERE id_app = ${id}`);
  await synchronise(Date.now() - 1000);
  expect([there(), await here(id)]).toEqual([expected, expected.files ? none : whole]); // it is too old for the device
});

type Change = (id: number) => Promise<unknown>;
const changeRows = (id: number, fields: NewRow<'documenti_r'>) => changeOrders(db, [id], (db) => update(db, 'documenti_r', fields, sql`id_testa_app = ${id}`));
const changeQuantity: Change = (id) => changeRows(id, { qta: amount(50) });
const quantities = async () => (await db.select<{ qta: number }>(sql`SELECT qta FROM documenti_r JOIN documenti ON id_app = id_testa_app WHERE cod_doc = 'VEN'`)).map(({ qta }) => qta);

const quantitiesThere = (): number[] => orders().flatMap(({ righe = [] }) => righe.map(({ qta }) => Number(qta)));

test.each<[what: string, word: string, trouble: Switch[], change?: Change]>([
  ['nothing more to send', '', []],
  ['a photo that was refused', '', ['refused=uploadAllegatoDocumento']],
  ['no answer about it', '#lost', []],
  ['a change to send', '', [], changeQuantity],
  ['a change to send, and no answer about the order', '#lost', [], changeQuantity],
])('the office takes an order to the ERP while the device has %s: it is there once, and a change that came too late can be dropped', async (_, word, trouble, change) => {
  const told = answerAlerts();
  const id = await writeOrder(db, word);
  address.value = serverAddress(trouble);
  await sendDocument(db, id, false).catch(() => {});
  await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_app = ${id}`);
  address.value = serverAddress();
  await change?.(id);
  toErp(onServer(), 500_001);
  for (const since of [Date.now() - 1000, Date.now() - 1000, undefined]) {
    await documentArea.run(db, 1, since);
    expect([there().documents, await here(id), await quantities()]).toEqual([1, whole, change ? [50, 50] : [3, 3]]);
  }
  expect(there().files).toBe(taken.files);
  expect(told.mock.calls.filter(([{ message = '' }]) => (message as string).startsWith(text('mob.Doc_ChangedTooLate'))).length).toBe(change ? 3 : 0);

  answerAlerts('drop');
  await tellLateChanges(db, 1);
  expect(await quantities()).toEqual([3, 3]);
  expect(await db.select(sql`SELECT id_doc_erp, modificato_sn FROM documenti WHERE id_app = ${id}`)).toEqual([{ id_doc_erp: 'E500001', modificato_sn: 'N' }]);
});

test('an order in the ERP stays on the device when another customer or a case is synchronised', async () => {
  const id = await writeOrder(db, '');
  await sendDocument(db, id, false);
  await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_app = ${id}`);
  const other = { company: 1, subject: { tipo: 'S', id: '104' } } as const;
  toErp(onServer(), 500_001);
  for (const wanted of [other, { company: 1, idCase: 200_002 }]) await downloadDocuments(db, { ...wanted, since: Date.now() - 60_000 });
  expect(await here(id)).toEqual(whole);
});

/** What the user and the office do after an order was sent for the first time, or again with a change, whether its answer has come or not. */
interface Case {
  readonly user?: 'changes it' | 'deletes it';
  readonly office?: 'changes it' | 'deletes it' | 'takes it to the ERP';
  /** The quantity that the device and the server have in the end. Without one the order is on neither side. */
  readonly end: number | undefined;
}

const MINE = 3, LATER = 50, OFFICE = 77;

const changeInOffice = (): void => changeDocument(onServer(), '500001', {
  fields: { whenlog: Date.now(), righe: documentWith(onServer(), '500001')!.righe!.map((row) => ({ ...row, qta: amount(OFFICE) })) },
});

const cases: readonly Case[] = [
  { end: MINE },
  { user: 'changes it', end: LATER },
  { office: 'changes it', end: OFFICE },
  { user: 'changes it', office: 'changes it', end: LATER }, // the user sends it last
  { user: 'deletes it', end: undefined },
  { user: 'deletes it', office: 'changes it', end: undefined },
  { office: 'deletes it', end: undefined },
  { office: 'takes it to the ERP', end: MINE },
];

const situations = [
  ['a new order', 'has come', false], ['a new order', 'was lost', false], ['a changed order', 'has come', true], ['a changed order', 'was lost', true],
] as const;

/** Nobody can tell a new order that was deleted at once from one that has never come. For a change that may still be unsent the user is asked. */
const isUnknown = (answer: string, { user, office }: Case): boolean => answer === 'was lost' && office === 'deletes it' && !user;

test.each(situations.flatMap(([what, answer, isKnown]) => cases.filter((one) => !isUnknown(answer, one))
  .map((one) => ({ what, answer, isKnown, user: 'does nothing', office: 'does nothing', ...one }))))(
  'the answer to $what $answer, the office $office, the user $user: after the next synchronisation both have the same', async ({ answer, isKnown, user, office, end }) => {
    answerAlerts('destroy');
    const id = await writeOrder(db, '', { stato_all: null });
    await db.run(sql`UPDATE documenti_all SET inviato = 'S'`);
    const change = (qta: number) => changeRows(id, { qta: amount(qta) });
    if (isKnown) {
      await change(1);
      await sendDocument(db, id, false);
      await change(MINE);
    }
    if (answer === 'was lost') address.value = serverAddress(['lost=putDoc']);
    await sendDocument(db, id, false).catch(() => {});
    address.value = serverAddress();
    await new Promise((resolve) => setTimeout(resolve, 2)); // the office does nothing in the same millisecond

    if (office === 'changes it') changeInOffice();
    if (office === 'deletes it') changeDocument(onServer(), '500001', { gone: true });
    if (office === 'takes it to the ERP') toErp(onServer(), 500_001);
    if (user === 'changes it') {
      await change(LATER);
      await sendDocument(db, id, false);
    }
    if (user === 'deletes it') await deleteDocument(db, { id_app: id, id_ditta: 1 } as DocumentHeader);

    await documentArea.run(db, 1, Date.now() - 60_000);
    const onBothSides = [await quantities(), quantitiesThere()];
    expect(onBothSides).toEqual(end ? [[end, end], [end, end]] : [[], []]);
  });

const withoutAnswer = (trouble: Switch): Change => async (id) => {
  address.value = serverAddress([trouble]);
  await sendDocument(db, id, false).catch(() => {});
  address.value = serverAddress();
};
/** Sends it to a server that doesn't store it. */
const answeredBy = (reply: (id: number) => Promise<Response>): Change => async (id) => {
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => (url.endsWith('putDoc') ? reply(id) : answer(new Request(url, init))));
  await sendDocument(db, id, false).catch(() => {});
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => answer(new Request(url, init)));
};
const correct = (fields: Partial<DocumentRecord>): Change => async () => { changeDocument(onServer(), '500001', { fields: { whenlog: Date.now(), ...fields } }); };

/** What can happen to an order that the server has with 3 pieces of each article, provisional and with a note. */
const happenings = {
  'the office corrects it': (id) => {
    const { righe, righe_note } = documentWith(onServer(), '500001')!;
    return correct({ righe: righe!.map((row) => ({ ...row, qta: amount(OFFICE) })), righe_note: [...righe_note!, { tipo: '', descr: 'From the office' }] })(id);
  },
  'the office confirms it': correct({ stato: 'C' }),
  'the office sorts its rows': (id) => correct({ righe: documentWith(onServer(), '500001')!.righe!.toReversed() })(id),
  'the server completes its rows': async () => {
    changeDocument(onServer(), '500001', { fields: { righe: documentWith(onServer(), '500001')!.righe!.map((row) => ({ ...row, id_iva: vatId(1, '22') })) } });
  },
  'the office confirms it for another day': correct({ stato: 'C', dt_cons: DAY }),
  'the office delivers it later': (id) => correct({ righe: documentWith(onServer(), '500001')!.righe!.map((row) => ({ ...row, dt_consegna: 3 * DAY })) })(id),
  'the office changes its discount': correct({ p_sco1: amount(5) }),
  'the agent confirms it': (id) => idO_setStatoDoc(db, 'C', [id]),
  'he confirms it in its header, with another destination': async (id) => {
    const [stored] = await db.select<DocumentHeader>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
    await saveHeader(db, headerWith({ ...stored, stato: 'C', rif_sogg: 'Ada', dest_loc: 'Lecce' }));
  },
  'he has confirmed it in an older version of the app': async (id) => {
    const [before] = await db.select<DocumentiRow>(sql`SELECT stato, whenlog FROM documenti WHERE id_app = ${id}`);
    const whenlog = Date.now();
    await update(db, 'documenti', { stato: 'C', modificato_sn: 'S', whenlog }, sql`id_app = ${id}`);
    stored('edited_documenti', {}).value = { [id]: { whenlog, before } };
  },
  'the app is updated': async (id) => { // older versions have noted all rows as one
    const edited = stored<Record<number, { before: { content: object } }>>('edited_documenti', {});
    const { before: { content }, ...note } = edited.value[id]!;
    const others = Object.entries(content).filter(([name]) => !/^(goods|delivery)/.test(name));
    edited.value = { [id]: { ...note, before: { content: { ...Object.fromEntries(others), rows: 'c4ca4238', dt_consegna: null } } } };
  },
  'he changes its discount and delivery date': async (id) => {
    const [stored] = await db.select<DocumentHeader>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
    await saveHeader(db, headerWith({ ...stored, p_sco1: amount(10), dt_cons: DAY, aggiornaDtConsRighe: true }));
  },
  'he changes the note': (id) => changeOrders(db, [id], () => writeNotes(id, [{ tipo: '', descr: 'Mine' }])),
  'he changes the rows': changeQuantity,
  'he changes them back': (id) => changeRows(id, { qta: amount(MINE) }),
  'he changes the dates of the rows': (id) => changeRows(id, { dt_consegna: DAY }),
  'he delivers one of its rows later': (id) => changeOrders(db, [id], (db) => update(db, 'documenti_r', { dt_consegna: 2 * DAY }, sql`id_testa_app = ${id} AND id_articolo = '1001'`)),
  'the customer signs it': (id) => signOrder(db, id, 'signed now'),
  'he sends it': (id) => sendDocument(db, id, false),
  'the answer gets lost': withoutAnswer('lost=putDoc'),
  'the request gets lost': answeredBy(async () => { throw new TypeError('Failed to fetch'); }),
  'the server refuses the request': withoutAnswer('refused=putDoc'),
  'the server refuses the order': answeredBy(async (id) => Response.json({ redoc: { id_app: String(id), errmsg: 'Cliente bloccato' } })),
  'he synchronises': () => documentArea.run(db, 1, Date.now() - 60_000),
} satisfies Readonly<Record<string, Change>>;
type Happening = keyof typeof happenings;

async function happen(id: number, all: readonly Happening[]): Promise<void> {
  for (const one of all) {
    await new Promise((resolve) => setTimeout(resolve, 2)); // nobody does something in the same millisecond
    await happenings[one](id);
  }
}

/** Who has the last word: the quantity, the state and the number of notes that both sides have in the end. */
const histories: readonly (readonly [qta: number, stato: string, notes: number, ...Happening[]])[] = [
  [OFFICE, 'C', 2, 'the office corrects it', 'the agent confirms it'],
  [OFFICE, 'C', 2, 'the office corrects it', 'he confirms it in its header, with another destination'],
  [OFFICE, 'C', 2, 'the office corrects it', 'he has confirmed it in an older version of the app'],
  [LATER, 'P', 2, 'he changes the rows', 'the app is updated', 'the office corrects it'],
  [OFFICE, 'P', 2, 'the office corrects it', 'he changes its discount and delivery date'],
  [OFFICE, 'P', 1, 'the office corrects it', 'he changes the note'],
  [LATER, 'C', 2, 'the office corrects it', 'the agent confirms it', 'he changes the rows'],
  [OFFICE, 'C', 1, 'the agent confirms it', 'the office corrects it', 'he synchronises', 'he changes the note', 'the office corrects it'],
  [OFFICE, 'C', 2, 'the agent confirms it', 'the request gets lost', 'the office corrects it'],
  [OFFICE, 'C', 2, 'the agent confirms it', 'he changes its discount and delivery date', 'the request gets lost', 'the office corrects it'],
  [OFFICE, 'C', 2, 'the agent confirms it', 'the server refuses the order', 'the office corrects it'],
  // a change whose answer gets lost
  [OFFICE, 'C', 2, 'he changes the rows', 'the answer gets lost', 'the office corrects it', 'the agent confirms it'],
  [OFFICE, 'C', 2, 'he changes the rows', 'the answer gets lost', 'the agent confirms it', 'the office corrects it', 'the answer gets lost'],
  [LATER, 'C', 1, 'he changes the rows', 'the request gets lost', 'the agent confirms it'],
  [MINE, 'P', 2, 'he changes the rows', 'the answer gets lost', 'the office corrects it', 'he changes them back'],
  [LATER, 'C', 1, 'he changes the rows', 'the request gets lost', 'the office confirms it'],
  [LATER, 'C', 1, 'he changes the rows', 'the request gets lost', 'he changes the note', 'the office confirms it'],
  [MINE, 'C', 1, 'he changes the rows', 'he changes them back', 'the answer gets lost', 'the office confirms it'],
  [MINE, 'C', 1, 'he changes the dates of the rows', 'the request gets lost', 'the office confirms it'],
  [LATER, 'C', 1, 'the server completes its rows', 'he changes the rows', 'the request gets lost', 'the office confirms it'],
  [LATER, 'P', 1, 'he changes the rows', 'the request gets lost', 'the office sorts its rows'],
  // several dates of delivery
  [OFFICE, 'P', 2, 'the office corrects it', 'he delivers one of its rows later'],
  [OFFICE, 'P', 2, 'he changes the dates of the rows', 'he delivers one of its rows later', 'he sends it', 'the office corrects it', 'he changes its discount and delivery date'],
  [LATER, 'P', 1, 'he changes the dates of the rows', 'he delivers one of its rows later', 'he sends it', 'he changes the rows', 'the request gets lost', 'the office delivers it later'],
  // nothing has changed
  [OFFICE, 'P', 2, 'the request gets lost', 'the server refuses the request', 'the office corrects it'],
  [MINE, 'C', 1, 'the office confirms it', 'the server refuses the request'],
  // what the customer has signed
  [MINE, 'P', 2, 'the office corrects it', 'the customer signs it'],
  [MINE, 'C', 2, 'the office corrects it', 'the customer signs it', 'the agent confirms it'],
  [MINE, 'C', 1, 'the customer signs it', 'the office confirms it'],
  [MINE, 'C', 1, 'the customer signs it', 'the office confirms it for another day'],
  [MINE, 'C', 2, 'the office corrects it', 'the agent confirms it', 'the customer signs it', 'he synchronises'],
  [MINE, 'P', 2, 'the office corrects it', 'the customer signs it', 'the request gets lost'],
  [LATER, 'P', 2, 'he changes the rows', 'the customer signs it', 'the request gets lost', 'the office corrects it'],
  [OFFICE, 'P', 2, 'the customer signs it', 'he sends it', 'the office corrects it'],
];

test.each(histories.flatMap(([qta, stato, notes, ...all]) => (['sends', 'synchronises and sends'] as const).map((last) => [all.join(', '), last, { qta: [qta, qta], stato, notes }, all] as const)))(
  '%s: when the agent %s it at last, both sides have the last word of each', async (_, last, end, all) => {
    const id = await writeOrder(db, '', { cod_doc: 'ORD', stato: 'P', stato_all: null });
    await sendDocument(db, id, false);
    await happen(id, all);
    if (last === 'synchronises and sends') await happenings['he synchronises']();
    await sendDocument(db, id, false);
    const there = documentWith(onServer(), '500001')!;
    expect({ qta: there.righe!.map(({ qta }) => Number(qta)), stato: there.stato, notes: there.righe_note!.length }).toEqual(end);
    const here = await db.select<{ qta: number; stato: string }>(sql`SELECT qta, stato, modificato_sn FROM documenti JOIN documenti_r ON id_testa_app = id_app WHERE id_app = ${id}`);
    expect(here).toEqual(there.righe!.map(({ qta }) => ({ qta, stato: there.stato, modificato_sn: 'N' })));
    expect(await readNotes(id)).toHaveLength(there.righe_note!.length);
  });

test('an order whose discount and delivery date the agent changes has both in the rows that the office has corrected, and a single row can have another date', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  await db.run(sql`UPDATE documenti_r SET id_iva = ${vatId(1, '22')} WHERE id_testa_app = ${id}`);
  await sendDocument(db, id, false);
  await happen(id, ['the office corrects it', 'he changes its discount and delivery date']);
  await sendDocument(db, id, false);
  const header = { tot_imp: 2 * OFFICE * 5 * 0.9, p_sco1: 10, dt_cons: DAY };
  expect(await db.select(sql`SELECT * FROM documenti WHERE id_app = ${id}`)).toMatchObject([header]);
  expect(orders()).toMatchObject([{ ...header, righe: [{ dt_consegna: DAY }, { dt_consegna: DAY }] }]);

  await happen(id, ['he changes the rows', 'the office delivers it later', 'he synchronises']);
  const rows = () => db.select(sql`SELECT qta, dt_consegna FROM documenti_r WHERE id_testa_app = ${id}`);
  expect(await rows()).toEqual([{ qta: LATER, dt_consegna: 3 * DAY }, { qta: LATER, dt_consegna: 3 * DAY }]);

  await changeOrders(db, [id], (db) => update(db, 'documenti_r', { dt_consegna: 2 * DAY }, sql`id_testa_app = ${id} AND id_articolo = '1001'`));
  await happen(id, ['the office confirms it', 'he synchronises']);
  expect(await rows()).toEqual([{ qta: LATER, dt_consegna: 2 * DAY }, { qta: LATER, dt_consegna: 3 * DAY }]);
});

test('an order that the user changes while it is being read for the server has the total of its rows there', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  await db.run(sql`UPDATE documenti_r SET id_iva = ${vatId(1, '22')}`);
  let reads = 0;
  for (let moment = 1; reads >= moment - 1; moment++) {
    const select = db.select.bind(db);
    reads = 0;
    vi.spyOn(db, 'select').mockImplementation(async (query) => {
      if (++reads === moment) await changeOrders(db, [id], async (db) => {
        await update(db, 'documenti_r', { qta: amount(moment) }, sql`id_testa_app = ${id}`);
        await idO_AggiornaTestaDoc(db, id);
      });
      return select(query) as never;
    });
    await sendDocument(db, id, false);
    vi.restoreAllMocks();
    await sendDocument(db, id, false);
    const [{ righe, tot_imp }] = orders() as [DocumentRecord];
    expect(tot_imp).toBe(righe!.reduce((sum, { qta }) => sum + 5 * Number(qta), 0));
  }
});

test('the agent moves an order and changes one of its rows while the office corrects another one and adds a third: all of it stays', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  await sendDocument(db, id, false);
  const [first, second] = documentWith(onServer(), '500001')!.righe!;
  await correct({ righe: [{ ...first!, qta: amount(OFFICE) }, second!, { ...second!, id_rigo_mrv: 7, id_articolo: '1003', dt_consegna: 2 * DAY }] })(id);
  await happen(id, ['he changes the dates of the rows']);
  await changeOrders(db, [id], (db) => update(db, 'documenti_r', { qta: amount(LATER) }, sql`id_testa_app = ${id} AND id_articolo = '1002'`));
  await sendDocument(db, id, false);
  const rows = [['1001', OFFICE], ['1002', LATER], ['1003', MINE]].map(([id_articolo, qta]) => ({ id_articolo, qta, dt_consegna: DAY }));
  expect(await db.select(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${id} ORDER BY id_rigo_app`)).toMatchObject(rows);
  expect(orders()).toMatchObject([{ righe: rows }]);
});

test.each([
  ['changed', sql`UPDATE documenti_r SET qta = ${LATER} WHERE id_articolo = '1001'`, [['1001', LATER], ['1002', MINE]]],
  ['taken out', sql`DELETE FROM documenti_r WHERE id_articolo = '1001'`, [['1002', MINE]]],
])('an article that the office has exchanged while the agent has %s it doesn\'t come back as another one', async (_, change, expected) => {
  const id = await writeOrder(db, '', { stato_all: null });
  await sendDocument(db, id, false);
  const [first, second] = documentWith(onServer(), '500001')!.righe!;
  await correct({ righe: [{ ...first!, id_articolo: '1003' }, second!] })(id);
  await changeOrders(db, [id], (db) => db.run(change));
  await sendDocument(db, id, false);
  expect(orders()[0]!.righe!.map(({ id_articolo, qta }) => [id_articolo, Number(qta)])).toEqual(expected);
});

test('the office moves an order, and the agent takes out the article that was delivered apart: the others keep their new date', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  await update(db, 'documenti_r', { dt_consegna: DAY }, sql`id_articolo = '1001'`);
  await sendDocument(db, id, false);
  await happen(id, ['the office delivers it later']);
  await changeOrders(db, [id], (db) => db.run(sql`DELETE FROM documenti_r WHERE id_articolo = '1001'`));
  await sendDocument(db, id, false);
  expect(orders()).toMatchObject([{ righe: [{ id_articolo: '1002', dt_consegna: 3 * DAY }] }]);
});

test('an article that the office sets back or takes out after a lost answer stays so, if another one shows that the answer only got lost', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  await sendDocument(db, id, false);
  await changeOrders(db, [id], async (db) => {
    await update(db, 'documenti_r', { qta: amount(LATER) }, sql`id_testa_app = ${id}`);
    await insert(db, 'documenti_r', [{ id_testa_app: id, id_articolo: '1003', qta: amount(LATER) }]);
  });
  await happen(id, ['the answer gets lost']);
  const [first, second] = documentWith(onServer(), '500001')!.righe!;
  await correct({ righe: [first!, { ...second!, qta: amount(MINE) }] })(id);
  await sendDocument(db, id, false);
  expect(await quantities()).toEqual([LATER, MINE]);
  expect(quantitiesThere()).toEqual([LATER, MINE]);
});

test('what the agent adds to an order that the office has emptied keeps its date of delivery', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  await sendDocument(db, id, false);
  await correct({ righe: [] })(id);
  await changeOrders(db, [id], (db) => insert(db, 'documenti_r', [{ id_testa_app: id, id_articolo: '1003', qta: amount(LATER), dt_consegna: DAY }]));
  await sendDocument(db, id, false);
  expect(await db.select(sql`SELECT id_articolo, dt_consegna FROM documenti_r WHERE id_testa_app = ${id}`)).toEqual([{ id_articolo: '1003', dt_consegna: DAY }]);
});

test.each<[discount: number, ...Happening[]]>([
  [5, 'he changes its discount and delivery date', 'the answer gets lost', 'the office changes its discount'],
  [10, 'he changes its discount and delivery date', 'the office changes its discount', 'the request gets lost', 'the office confirms it'],
])('the discount of an order is %i % at last: %s, %s, %s', async (p_sco1, ...all) => {
  const id = await writeOrder(db, '', { stato_all: null });
  await sendDocument(db, id, false);
  await happen(id, all);
  await sendDocument(db, id, false);
  expect([await db.select(sql`SELECT p_sco1 FROM documenti WHERE id_app = ${id}`), orders()]).toMatchObject([[{ p_sco1 }], [{ p_sco1 }]]);
});

test.each(['has come', 'was lost'])('an order in the ERP whose copy can\'t be delivered yet is neither deleted nor sent twice if its answer %s', async (answered) => {
  const id = await writeOrder(db, '');
  if (answered === 'was lost') address.value = serverAddress(['lost=putDoc']);
  await sendDocument(db, id, false).catch(() => {});
  address.value = serverAddress();
  await changeQuantity(id);
  toErp(onServer(), 500_001);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) =>
    (decodeURIComponent(url).includes('ie:E500001') ? Response.json({ redoc: [{ errmsg: 'ERP bloccato' }] }) : answer(new Request(url, init))));
  for (const _ of ['at once', 'again']) await expect(sendDocument(db, id, false)).rejects.toThrow('E500001');

  vi.stubGlobal('fetch', (url: string, init: RequestInit) => answer(new Request(url, init)));
  for (const _ of ['this one', 'the next one']) await documentArea.run(db, 1, Date.now() - 60_000);
  expect([there().documents, await here(id), await quantities()]).toEqual([1, whole, [50, 50]]);
});

test('a document of another customer that can\'t be delivered keeps no order from being sent and deleted', async () => {
  let breaksOff = true;
  const real = setTimeout;
  vi.stubGlobal('setTimeout', (work: () => void, time?: number) => real(work, time === 3000 ? 0 : time)); // nobody waits for the next attempt
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (breaksOff && url.endsWith('putDoc')) throw new TypeError('Failed to fetch');
    return decodeURIComponent(url).includes('ic:901') ? new Response(null, { status: 500 }) : answer(new Request(url, init));
  });
  await downloadDocuments(db, { company: 1 });
  const [first, second] = [await writeOrder(db, ''), await writeOrder(db, '')];
  for (const id of [first, second]) await expect(sendDocument(db, id, false)).rejects.toThrow(text('mob.G_InvioFallito'));
  breaksOff = false;
  answerAlerts('destroy');
  await deleteDocument(db, { id_app: first, id_ditta: 1 } as DocumentHeader);
  expect((await sendDocument(db, second, false)).errors).toEqual([]);
  expect([await quantities(), quantitiesThere()]).toEqual([[MINE, MINE], [MINE, MINE]]);
});

test('an order whose answer was lost is recognised also if it could no longer be sent', async () => {
  const id = await writeOrder(db, '', { stato_all: null });
  address.value = serverAddress(['lost=putDoc']);
  await sendDocument(db, id, false).catch(() => {});
  address.value = serverAddress();
  changeInOffice();
  await db.run(sql`DELETE FROM articoli`); // the company has withdrawn them
  await documentArea.run(db, 1, Date.now() - 60_000);
  expect(await quantities()).toEqual([OFFICE, OFFICE]);
  expect(await db.select(sql`SELECT tentato_invio, err_trasf_mrv FROM documenti WHERE id_app = ${id}`)).toEqual([{ tentato_invio: 'N', err_trasf_mrv: 'N' }]);
});

test('an order whose answer was lost is recognised also if its prospect has become a customer, and the server still lists it with the prospect', async () => {
  const id = await writeOrder(db, '', { id_sogg: null, id_prosp: 71, stato_all: null });
  await happen(id, ['the answer gets lost', 'the office corrects it']);
  await follow(db, 1, 71, { tipo: 'S', id: '104' });
  await happen(id, ['he sends it']);
  expect([await quantities(), quantitiesThere()]).toEqual([[OFFICE, OFFICE], [OFFICE, OFFICE]]);
  expect(await db.select(sql`SELECT id_sogg, id_prosp FROM documenti WHERE id_app = ${id}`)).toEqual([{ id_sogg: '104', id_prosp: null }]);
});

test('an order that the customer has signed keeps what the office has changed while its first answer was missing', async () => {
  const id = await writeOrder(db, '');
  await happen(id, ['the answer gets lost', 'the office changes its discount', 'the office corrects it', 'he synchronises', 'he sends it']);
  expect(await readNotes(id)).toHaveLength(2);
  expect(orders()).toMatchObject([{ righe_note: [{}, { descr: 'From the office' }] }]);
});

test('an order whose answer was lost is mailed also if a download finds it first', async () => {
  const id = await writeOrder(db, '#lost', { tentato_invio: 'S', stato_all: null });
  for (const _ of ['finds it', 'mails it']) await happen(id, ['he synchronises']);
  expect([there().mails, await db.select(sql`SELECT tentato_invio FROM documenti WHERE id_app = ${id}`)]).toEqual([1, [{ tentato_invio: 'N' }]]);
});

test('the clock of the device keeps no later change of the office away, also if the answer to the order has no time', async () => {
  const id = await writeOrder(db, '', { whenlog: Date.now() + DAY });
  address.value = serverAddress(['without=whenlog']);
  await sendDocument(db, id, false);
  address.value = serverAddress();
  changeInOffice();
  await documentArea.run(db, 1, Date.now() - 60_000);
  expect(await quantities()).toEqual([OFFICE, OFFICE]);
});

test.each<[decision: string, button: string, here: number[], there: number[], files: string]>([
  ['decides later', 'third', [LATER, LATER], [], ''],
  ['drops it', 'second', [], [], ''],
  ['sends it as a new one', 'first', [LATER, LATER], [LATER, LATER], 'order.pdf second.jpg'],
])('the office has deleted an order that has changed since it was sent: it is not sent again without a word, and the user %s', async (_, button, here, there, files) => {
  const id = await writeOrder(db, '');
  await sendDocument(db, id, false);
  await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_app = ${id}`);
  await changeQuantity(id);
  await idO_inserisciAllegatoDocumento(db, id, [{ nome: 'second.jpg', content: new Blob(['second']), id_tipo_allegato: 3, descrizione: '', mime_type: 'image/jpeg' }]);
  changeDocument(onServer(), '500001', { gone: true });
  const { document, isDeleted, errors } = await sendDocument(db, id, true);
  expect([isDeleted, errors, orders()]).toEqual([true, [text('mob.Doc_DeletedByOffice')], []]);

  answerAlerts(button);
  for (const again of await decideOnDeleted(db, [document])) {
    await sendDocument(db, again, false);
    await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_app = ${again}`);
  }
  await documentArea.run(db, 1, Date.now() - 60_000);
  expect([await quantities(), quantitiesThere(), filesOf(onServer(), 500_002).map(({ name }) => name).toSorted().join(' ')]).toEqual([here, there, files]);
});

test.each<[what: string, call: string, word: string, meanwhile: Change, end: object]>([
  ['is changed', 'putDoc', '', changeQuantity, { here: [50, 50], there: [50, 50], files: 'order.pdf', told: 0 }],
  ['is changed, but is in the ERP then', 'putDoc', '#copy', changeQuantity, { here: [50, 50], there: [3, 3], files: 'order.pdf', told: 1 }],
  ['is deleted', 'putDoc', '', (id) => deleteDocument(db, { id_app: id, id_ditta: 1 } as DocumentHeader), { here: [], there: [], files: 'order.pdf', told: 0 }],
  ['is sent a second time', 'putDoc', '', (id) => sendDocument(db, id, false), { here: [3, 3], there: [3, 3], files: 'order.pdf', told: 0 }],
  ['is signed again', 'uploadDocumentoFirmato', '', (id) => signOrder(db, id, 'signed again'), { here: [3, 3], there: [3, 3], files: 'order.pdf order.pdf', told: 0 }],
])('nothing is lost if an order %s while it is being sent', async (_, call, word, meanwhile, end) => {
  const told = answerAlerts('destroy');
  const id = await writeOrder(db, word);
  await db.run(sql`DELETE FROM documenti_all`);
  let work: Promise<unknown> | undefined;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    if (!work && url.endsWith(call)) {
      await new Promise((resolve) => setTimeout(resolve, 2)); // nobody does something in the same millisecond
      work = meanwhile(id);
      await Promise.race([work, new Promise((resolve) => setTimeout(resolve, 50))]); // some things have to wait for the answer
    }
    return response;
  });
  await sendDocument(db, id, false);
  await work;
  await db.run(sql`UPDATE documenti SET tentato_invio = 'S' WHERE modificato_sn = 'S' AND id_doc_erp = ''`); // the user sends what he has changed
  await documentArea.run(db, 1, Date.now() - 60_000);
  expect({
    here: await quantities(), there: quantitiesThere(), files: filesOf(onServer(), 500_001).map(({ name }) => name).join(' '),
    told: told.mock.calls.filter(([{ message = '' }]) => (message as string).startsWith(text('mob.Doc_ChangedTooLate'))).length,
  }).toEqual(end);
});

test('an order for a new prospect of another company than the current one reaches that company, after the prospect', async () => {
  company.value = { ...company.value, id: 1 };
  await insert(db, 'anasog', [{ tipo: 'P', id_qel: -7, id_az_mrv: 2, rag_soc_1: 'New', piva: '' }]);
  const id = await writeOrder(db, '', { tentato_invio: 'S', id_ditta: 2, id_sogg: null, id_prosp: -7 });
  await documentArea.run(db, 2);
  const [sent] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  const received = documentWith(onServer(2), String(sent!.id_mrv));
  expect(received).toMatchObject({ cod_doc: 'VEN', id_prosp: sent!.id_prosp });
  expect(Number(received!.id_prosp)).toBeGreaterThan(0);
});

test.each([
  ['without the order that it answers', { id_mrv: 5 }, text('mob.G_InvioFallito')],
  ['without an id', { id_app: '1' }, text('mob.G_InvioFallito')],
  ['with an error of another kind', { id_app: '1', errmsg: '{"errore":"Cliente bloccato"}' }, 'Cliente bloccato'],
])('an answer %s is no success', async (_, redoc, error) => {
  const id = await writeOrder(db, '');
  vi.stubGlobal('fetch', async () => Response.json({ redoc }));
  expect((await sendDocument(db, id, false)).errors).toEqual([error]);
  expect(await db.select(sql`SELECT id_mrv, modificato_sn FROM documenti WHERE id_app = ${id}`)).toEqual([{ id_mrv: null, modificato_sn: 'S' }]);
});

test('if the server refuses the call itself, the order stays as it was', async () => {
  const id = await writeOrder(db, '');
  const read = () => db.select(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  const before = await read();
  address.value = serverAddress(['refused=putDoc']);
  expect(await sendDocument(db, id, false)).toMatchObject({ errors: ['Richiesta rifiutata'], resync: false });
  expect(await read()).toEqual(before);
  address.value = serverAddress(['lost=putDoc']);
  await expect(sendDocument(db, id, false)).rejects.toThrow(text('mob.G_InvioFallito'));
  expect(await read()).toMatchObject([{ id_mrv: null, tentato_invio: 'S', err_trasf_mrv: 'S' }]);
});

test('a size costs what its row does, also if the user changes this price after the server has the order; a price that only the size has in the office stays', async () => {
  company.value = { ...company.value, id: 1 };
  const id = await writeOrder(db, '');
  const order = orderOf(headerWith({ id_app: id }));
  const sent = async (changes: (row: PlainDraft) => PlainDraft) => {
    for (const { id_rigo_app: row } of await db.select<DocumentiRRow>(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${id}`)) {
      await idO_salvaRigaNoTC(db, order, changes(await idO_apriRighePerArticolo(db, order.value, { row })), { interactive: false });
    }
    await sendDocument(db, id, false);
    await documentArea.run(db, 1);
    return orders()[0]!.righe!.flatMap(({ taglie = [] }) => taglie.map(({ unitario }) => unitario));
  };
  expect(await sent((row) => row)).toEqual([5, 5, 5, 5]);
  expect(await sent((row) => withPrice(row, amount(9)))).toEqual([9, 9, 9, 9]);
  const righe = orders()[0]!.righe!.map((row) => ({ ...row, taglie: row.taglie!.map((size, i) => ({ ...size, unitario: amount(9 + i) })) }));
  changeDocument(onServer(), '500001', { fields: { whenlog: Date.now(), righe } });
  await documentArea.run(db, 1);
  expect(await sent((row) => ({ ...row, note: 'Soon' }))).toEqual([9, 10, 9, 10]);
});
