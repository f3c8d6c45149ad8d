// An app in Node that is killed, or loses its connection, at any step of an exchange of documents with the stand-in server.
import { AsyncLocalStorage } from 'node:async_hooks';
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { toastController } from '@ionic/core/components';
import { syncCompanyArea } from '#core/area.ts';
import { estraiProprietaLastSync } from '#core/last-sync.ts';
import { Database } from '#database/database.ts';
import { Engine } from '#database/engine.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { MemoryFolder } from '#device/folders/memory.ts';
import { documentArea } from '#documents/exchange/area.ts';
import { idO_inserisciAllegatoDocumento } from '#documents/attachments.ts';
import { readNotes } from '#documents/storage/notes.ts';
import { answer } from '../backoffice/answer.ts';
import { changeDocument, documentIds, documentWith, isGone } from '../backoffice/documents/demo.ts';
import { filesOf } from '../backoffice/documents/files.ts';
import { mailsOf } from '../backoffice/documents/mails.ts';
import { logIn, onServer } from '../test/log-in.ts';
import { signOrder, writeOrder } from '../test/orders.ts';

const COMPANY = 1;
const ORDERS = 20;

/** What can happen to a request. The first four are switches of the stand-in server. */
const troubles = ['refused', 'lost', 'cut-off', 'missing', 'no line'] as const;

/** The life of the app between two starts. It is killed at one of its steps (requests, statements, changes of files), or one of its requests goes wrong. */
interface Life { steps: number; requests: number; readonly lastStep?: number; readonly badRequest?: number; trouble?: (typeof troubles)[number]; killed: boolean; what?: string }
const lives = new AsyncLocalStorage<Life>();

const never = new Promise<never>(() => {});

/** Runs a step of the app, unless the app was killed. */
async function step<T>(what: string, work: () => T | Promise<T>): Promise<T> {
  const life = lives.getStore();
  if (life?.killed) return never;
  if (!life || ++life.steps !== life.lastStep) return work();
  life.what = `killed at ${what}`;
  if (life.steps % 2) await work(); // after the step, or before it
  life.killed = true;
  return never;
}

async function request(url: string, init?: RequestInit): Promise<Response> {
  const life = lives.getStore();
  const call = new URL(url).pathname.split('/').at(-1)!;
  if (!life || ++life.requests !== life.badRequest) return step(call, () => answer(new Request(url, init)));
  life.what = `${call}: ${life.trouble}`;
  if (life.trouble === 'no line') throw new TypeError('Failed to fetch');
  return answer(new Request(url.replace('/server/', `/server/${life.trouble}/`), init));
}

function prepare(): void {
  const wait = setTimeout;
  Object.assign(globalThis, {
    fetch: request, screen: { width: 400, height: 800 }, document: { querySelector: () => null },
    setTimeout: (work: () => void, time?: number) => wait(work, time === 3000 ? 0 : time), // nobody waits for the next attempt
  });
  toastController.create = async () => ({ present: async () => {}, dismiss: async () => true }) as unknown as HTMLIonToastElement;
  const folder = MemoryFolder.prototype as unknown as Record<string, (...paths: unknown[]) => Promise<void>>;
  for (const name of ['store', 'replace', 'erase']) {
    const change = folder[name]!;
    folder[name] = function (...paths) { return step(`${name} ${String(paths[0])}`, () => change.apply(this, paths)); };
  }
}

/** Opens the database as the start of the app does. */
async function open(engine: Engine): Promise<Database> {
  try { engine.execute({ sql: 'ROLLBACK' }); } catch { /* no transaction was open */ }
  const db = new Database((job, argument) => step(`${job} ${JSON.stringify(argument).slice(0, 80)}`, () => engine[job](argument as never) as never));
  await estraiProprietaLastSync(db);
  return db;
}

const synchronise = async (db: Database): Promise<void> => {
  await documentArea.before!(db, [COMPANY]);
  await syncCompanyArea(db, documentArea, COMPANY);
};

interface Order {
  readonly id: number;
  /** Its rows, sizes and notes. */
  readonly content: string;
  /** The number of its files that the server should have. */
  readonly files: number;
  /** Whether it has changes that are not to be sent yet. */
  readonly waits: boolean;
}

const contentOf = async (db: Database, id: number): Promise<string> => JSON.stringify([
  await db.select(sql`
    SELECT id_articolo, r.qta, id_taglia, s.qta AS of_size FROM documenti_r r JOIN documenti_r_tg s USING (id_rigo_app) WHERE id_testa_app = ${id} ORDER BY 1, 3`),
  await readNotes(id),
]);

/** Half of the orders are new, the others were sent before and have changed since. One more has changes that are not to be sent yet. */
async function writeOrders(db: Database): Promise<Order[]> {
  const ids: number[] = [];
  await documentArea.before!(db, [COMPANY]); // orders can't be written without the company's configuration
  for (let i = 0; i <= ORDERS / 2; i++) ids.push(await writeOrder(db, 'Call first', { tentato_invio: 'S' }));
  await synchronise(db);
  for (const id of ids) {
    await db.run(sql`UPDATE documenti_r SET qta = ${id + 10} WHERE id_testa_app = ${id}`);
    await db.run(sql`UPDATE documenti SET modificato_sn = 'S', tentato_invio = ${id === ids[0] ? 'N' : 'S'} WHERE id_app = ${id}`);
    await signOrder(db, id, 'signed again');
    const photo = { nome: 'photo.jpg', content: new Blob(['second']), id_tipo_allegato: 3, descrizione: '', mime_type: 'image/jpeg' };
    await idO_inserisciAllegatoDocumento(db, id, [photo]);
  }
  const changed = ids.length;
  for (let i = 0; i < ORDERS / 2; i++) ids.push(await writeOrder(db, ['', '#to-erp', '#copy', '#resync', '#lost'][i % 5]!, { tentato_invio: 'S' }));
  changeDocument(onServer(COMPANY), '901', { fields: { cod_pag: 'NEW', whenlog: Date.now() } });
  changeDocument(onServer(COMPANY), '902', { gone: true });
  return Promise.all(ids.map(async (id, i) => ({ id, content: await contentOf(db, id), files: i === 0 ? 3 : i < changed ? 4 : 2, waits: i === 0 })));
}

/** Compares device and server after the last synchronisation. Only one file, whose answer was lost, may be there twice. */
async function faultsOf(db: Database, orders: readonly Order[]): Promise<string[]> {
  const who = onServer(COMPANY);
  const there = [...documentIds(who).keys()].filter((id) => !isGone(who, id)).map((id) => documentWith(who, id)!).filter(({ cod_doc }) => cod_doc === 'VEN');
  const here = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE cod_doc = 'VEN'`);
  const faults: string[] = [];
  let doubled = 0;
  const expect = (thing: string, found: unknown, wanted: unknown): void => { if (found !== wanted) faults.push(`${thing}: ${String(found)}, not ${String(wanted)}`); };
  expect('orders on the device', here.length, orders.length);
  expect('orders on the server', there.length, orders.length);
  expect('unsent orders', here.filter(({ modificato_sn, tentato_invio }) => modificato_sn === 'S' || tentato_invio === 'S').length, 1);
  const mails = await db.select<{ id: number; sent: string | null }>(sql`SELECT id_mail_doc AS id, esito_invio AS sent FROM mail_doc`);
  expect('mails', mails.length, orders.length);
  expect('lost mails', mails.filter(({ id, sent }) => sent === 'OK' && !mailsOf(who).some(({ idmail }) => idmail === id)).length, 0);
  for (const { id, content, files, waits } of orders) {
    const own = here.find(({ id_app }) => id_app === id);
    const copies = there.filter(({ nr_doc_web }) => nr_doc_web === own?.nr_doc_web);
    expect(`order ${id} on the server`, copies.length, 1);
    expect(`content of order ${id}`, await contentOf(db, id), content);
    const quantities = (rows: string): string => [...rows.matchAll(/"qta":(\d+)/g)].map(([, quantity]) => quantity).join();
    if (!waits) expect(`rows of order ${id} on the server`, quantities(JSON.stringify(copies[0]?.righe?.map(({ qta }) => ({ qta })))), quantities(JSON.stringify(await db.select(sql`SELECT qta FROM documenti_r WHERE id_testa_app = ${id}`))));
    const stored = filesOf(who, own?.id_mrv ?? 0).length;
    if (stored === files + 1) doubled++;
    else expect(`files of order ${id}`, stored, files);
  }
  if (doubled > 1) faults.push(`${doubled} files are there twice`);
  const [changed] = await db.select<{ cod_pag: string }>(sql`SELECT cod_pag FROM documenti WHERE id_mrv = 901`);
  expect('payment of 901', changed?.cod_pag, 'NEW');
  expect('902', (await db.select(sql`SELECT 1 FROM documenti WHERE id_mrv = 902`)).length, 0);
  return faults;
}

/** Breaks an exchange off at so many places, from its first step to its last, and completes it. */
export async function breakOff(times: number): Promise<void> {
  prepare();
  const sqlite3 = await sqlite3InitModule();
  const empty = await (await memoryDatabase()).export();
  const all = { steps: 0, requests: 0 };
  for (let i = 0; i <= times; i++) { // the first one is not broken off, and counts the steps
    const engine = new Engine(sqlite3, new sqlite3.oo1.DB(':memory:'));
    engine.import(empty);
    await Promise.all([dataFolder.clear(), documentsFolder.clear()]);
    let db = await open(engine);
    await logIn(db);
    const orders = await writeOrders(db);
    const place = (of: number): number => Math.ceil(i * of / times);
    const life: Life = {
      steps: 0, requests: 0, killed: false, ...i % 2 ? { lastStep: place(all.steps) } : { badRequest: place(all.requests), trouble: troubles[i / 2 % troubles.length]! },
    };
    await lives.run(life, () => Promise.race([synchronise(db).catch(() => {}), death(life)]));
    if (i === 0) Object.assign(all, { steps: life.steps, requests: life.requests });
    db = await open(engine);
    for (let again = 0; again < 3; again++) await synchronise(db);
    const faults = await faultsOf(db, orders);
    console.log(`${i}: ${life.what ?? JSON.stringify(all)}`);
    if (faults.length > 0) throw new Error(faults.join('\n'));
  }
}

/** Ends soon after the app was killed. */
async function death(life: Life): Promise<void> {
  while (!life.killed) await new Promise((resolve) => { setImmediate(resolve); });
}
