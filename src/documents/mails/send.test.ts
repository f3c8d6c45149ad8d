import { expect, test, vi } from 'vitest';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { logIn } from '../../../test/log-in.ts';
import { idOrd_getMailPerDoc } from './mails.ts';
import { idO_inviaMailDoc } from './send.ts';

test('a refused mail still knows its document, although the server answers without an id', async () => {
  const db = await memoryDatabase();
  await logIn(db);
  await insert(db, 'mail_doc', [{ id_doc_app: 3 }, { id_doc_app: 4 }]);
  vi.stubGlobal('fetch', async () => Response.json({ spedmail: [{ esiti: [1, 2].map((idmail) => ({ idmail, esito: 'ERR', idmrv: 0, iderp: 0 })) }] }));
  for (const [document, isErp] of [[3, false], [4, true]] as const) {
    await idO_inviaMailDoc(db, await idOrd_getMailPerDoc(db, document, { unsentOnly: true }), { idMrv: '901', idErp: 'E903', isErp });
  }
  expect(await db.select(sql`SELECT id_doc_mrv, id_doc_erp, esito_invio FROM mail_doc`)).toEqual([
    { id_doc_mrv: 901, id_doc_erp: null, esito_invio: 'ERR' }, { id_doc_mrv: null, id_doc_erp: 'E903', esito_invio: 'ERR' },
  ]);
});
