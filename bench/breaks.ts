// Breaks the exchange of documents off, completes it, and compares device and server.
import { syncCompanyArea } from '#core/area.ts';
import type { Database } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { idO_inserisciAllegatoDocumento } from '#documents/attachments.ts';
import { documentArea } from '#documents/exchange/area.ts';
import { documentFolder } from '#documents/storage/folders.ts';
import { readNotes } from '#documents/storage/notes.ts';
import { changeDocument, documentIds, documentWith, isGone } from '../backoffice/documents/demo.ts';
import { filesOf } from '../backoffice/documents/files.ts';
import { mailsOf } from '../backoffice/documents/mails.ts';
import { logIn, onServer } from '../test/log-in.ts';
import { signOrder, writeOrder } from '../test/orders.ts';
import { live, newDevice, prepare, troubles, type Life } from './mortal-app.ts';

const COMPANY = 1;

/** Documents with notes that the server deletes. */
const GONE = ['905', '913', '917', '925', '929', '937'];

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

/** Ten orders were sent before and have changed since, ten are new. One more has changes that are not to be sent yet. */
async function writeOrders(db: Database): Promise<Order[]> {
  await documentArea.before!(db, [COMPANY]); // orders can't be written without the company's configuration
  const changed: number[] = [];
  while (changed.length < 11) changed.push(await writeOrder(db, 'Call first', { tentato_invio: 'S' }));
  await synchronise(db);
  for (const id of changed) {
    await db.run(sql`UPDATE documenti_r SET qta = ${id + 10} WHERE id_testa_app = ${id}`);
    await db.run(sql`UPDATE documenti SET modificato_sn = 'S', tentato_invio = ${id === changed[0] ? 'N' : 'S'} WHERE id_app = ${id}`);
    await signOrder(db, id, 'signed again');
    const photo = { nome: 'photo.jpg', content: new Blob(['second']), id_tipo_allegato: 3, descrizione: '', mime_type: 'image/jpeg' };
    await idO_inserisciAllegatoDocumento(db, id, [photo]);
  }
  const added: number[] = [];
  for (const words of ['', '#to-erp', '#copy', '#resync', '#lost #to-erp']) {
    added.push(await writeOrder(db, words, { tentato_invio: 'S' }), await writeOrder(db, words, { tentato_invio: 'S' }));
  }
  changeDocument(onServer(COMPANY), '901', { fields: { cod_pag: 'NEW', whenlog: Date.now() } });
  for (const id of GONE) changeDocument(onServer(COMPANY), id, { gone: true });
  const order = async (id: number, files: number, waits = false): Promise<Order> => ({ id, content: await contentOf(db, id), files, waits });
  return Promise.all([...changed.map((id, i) => (i === 0 ? order(id, 3, true) : order(id, 4))), ...added.map((id) => order(id, 2))]);
}

/** The folders and notes on the device whose documents are no longer there. */
async function leftFiles(db: Database): Promise<string[]> {
  const documents = await db.select<DocumentiRow>(sql`SELECT * FROM documenti`);
  const folders = await Promise.all(documents.map(documentFolder));
  const known = new Set([...documents.map(({ id_app }) => `${id_app}.json`), ...folders.flatMap(({ prints, waiting }) => [prints, waiting])]);
  const notes = (await dataFolder.list('Ordini/Note')).map(({ name }) => name);
  return [...notes, ...(await documentsFolder.list('Veprado')).map(({ name }) => `Veprado/${name}`)].filter((name) => !known.has(name));
}

/** Compares device and server after the last synchronisation. */
async function faultsOf(db: Database, orders: readonly Order[]): Promise<string[]> {
  const who = onServer(COMPANY);
  const there = [...documentIds(who).keys()].filter((id) => !isGone(who, id)).map((id) => documentWith(who, id)!).filter(({ cod_doc }) => cod_doc === 'VEN');
  const here = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE cod_doc = 'VEN'`);
  const mails = await db.select<{ id: number; sent: string | null }>(sql`SELECT id_mail_doc AS id, esito_invio AS sent FROM mail_doc`);
  const doubled: number[] = []; // a signed PDF whose answer was lost may be there twice, because the server doesn't list it
  const checks: [what: string, found: unknown, wanted: unknown][] = [
    ['orders on the device', here.length, orders.length],
    ['orders on the server', there.length, orders.length],
    ['unsent orders', here.filter(({ modificato_sn, tentato_invio }) => modificato_sn === 'S' || tentato_invio === 'S').length, 1],
    ['mails', mails.length, orders.length],
    ['lost mails', mails.filter(({ id, sent }) => sent === 'OK' && !mailsOf(who).some(({ idmail }) => idmail === id)).length, 0],
    ['changed documents', (await db.select(sql`SELECT 1 FROM documenti WHERE id_mrv = 901 AND cod_pag = 'NEW'`)).length, 1],
    ['deleted documents', (await db.select(sql`SELECT 1 FROM documenti WHERE id_mrv IN ${oneOf(GONE)}`)).length, 0],
    ['files of deleted documents', (await leftFiles(db)).join(), ''],
  ];
  for (const { id, content, files, waits } of orders) {
    const own = here.find(({ id_app }) => id_app === id);
    const copies = there.filter(({ nr_doc_web }) => nr_doc_web === own?.nr_doc_web);
    const rows = await db.select<{ qta: number }>(sql`SELECT qta FROM documenti_r WHERE id_testa_app = ${id} ORDER BY id_rigo_app`);
    const stored = filesOf(who, own?.id_mrv ?? 0).length;
    if (stored === files + 1) doubled.push(id);
    checks.push([`copies of order ${id}`, copies.length, 1], [`content of order ${id}`, await contentOf(db, id), content]);
    if (!waits) checks.push([`quantities of order ${id} on the server`, copies[0]?.righe?.map(({ qta }) => Number(qta)).join(), rows.map(({ qta }) => qta).join()]);
    if (!doubled.includes(id)) checks.push([`files of order ${id}`, stored, files]);
  }
  checks.push(['orders with a file that is there twice', Math.max(doubled.length, 1), 1]);
  return checks.filter(([, found, wanted]) => found !== wanted).map(([what, found, wanted]) => `${what}: ${String(found)}, not ${String(wanted)}`);
}

/** Breaks an exchange off at so many places, from its first step to its last, each time with a new device. */
export async function breakOff(times: number): Promise<void> {
  prepare();
  const all = { steps: 0, requests: 0 };
  for (let i = 0; i <= times; i++) { // the first exchange is not broken off, and counts the steps
    await Promise.all([dataFolder.clear(), documentsFolder.clear()]);
    const start = await newDevice();
    let db = await start();
    await logIn(db);
    const orders = await writeOrders(db);
    const place = (of: number): number => Math.ceil(i * of / times);
    const end = i % 2 ? { lastStep: place(all.steps) } : { badRequest: place(all.requests), trouble: troubles[i / 2 % troubles.length]! };
    const life: Life = { steps: 0, requests: 0, killed: false, ...end };
    await live(life, () => synchronise(db));
    if (i === 0) Object.assign(all, { steps: life.steps, requests: life.requests });
    db = await start();
    for (let again = 0; again < 3; again++) await synchronise(db);
    console.log(`${i}: ${life.what ?? JSON.stringify(all)}`);
    const faults = await faultsOf(db, orders);
    if (faults.length > 0) throw new Error(faults.join('\n'));
  }
}
