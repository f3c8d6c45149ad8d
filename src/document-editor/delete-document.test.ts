import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { syncCompanyArea } from '#core/area.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { documentArea } from '#documents/exchange/area.ts';
import { idO_getInfoAz } from '#documents/exchange/information.ts';
import { sendDocument } from '#documents/exchange/send-one.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { documentWith } from '../../backoffice/documents/demo.ts';
import { sentDocument, toErp } from '../../backoffice/documents/sending.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { answerAlerts } from '../../test/alerts.ts';
import { logIn, onServer } from '../../test/log-in.ts';
import { writeOrder } from '../../test/orders.ts';
import { deleteDocument } from './delete-document.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  answerAlerts('destroy');
  await logIn(db);
  await idO_getInfoAz(db);
});

const remove = (id_app: number) => deleteDocument(db, { id_app, id_ditta: 1 } as DocumentHeader);
const orders = () => db.select(sql`SELECT id_doc_erp FROM documenti WHERE cod_doc = 'VEN'`);
const FIRST = 500_001;

test.each<[what: string, word: string, change?: ReturnType<typeof sql>]>([
  ['was sent', ''],
  ['was sent, but its answer was lost', '#lost'],
  ['was changed after its answer was lost', '#lost', sql`UPDATE documenti SET tentato_invio = 'N'`],
])('an order that %s is deleted on the server, too, and does not come back', async (_, word, change = sql`SELECT 1`) => {
  const id = await writeOrder(db, word);
  await sendDocument(db, id, false).catch(() => {});
  await db.run(change);
  expect(sentDocument(onServer(), FIRST)).toBeDefined();
  connection.value = 'none';
  await expect(remove(id)).rejects.toThrow(text('mob.G_NoConnAlert'));
  connection.value = 'wifi';
  expect(await remove(id)).toBe(true);
  expect([sentDocument(onServer(), FIRST), await orders()]).toEqual([undefined, []]);
  await syncCompanyArea(db, documentArea, 1);
  expect(await orders()).toEqual([]);
});

test('an order whose deletion had no answer can be deleted again, and leaves no unsent mail', async () => {
  const id = await writeOrder(db, '');
  await sendDocument(db, id, false);
  address.value = serverAddress(['lost=eliminaDoc']);
  await expect(remove(id)).rejects.toThrow(text('mob.Doc_ImpossibileEliminareDoc'));
  address.value = serverAddress();
  expect(await remove(id)).toBe(true);
  expect([await orders(), await db.select(sql`SELECT * FROM mail_doc`)]).toEqual([[], []]);
});

test('an order that the office has taken to the ERP can no longer be deleted', async () => {
  const id = await writeOrder(db, '#lost');
  await sendDocument(db, id, false).catch(() => {});
  toErp(onServer(), FIRST);
  await expect(remove(id)).rejects.toThrow(text('mob.Doc_InErp'));
  expect([documentWith(onServer(), `E${FIRST}`)?.cod_doc, await orders()]).toEqual(['VEN', [{ id_doc_erp: `E${FIRST}` }]]);
});
