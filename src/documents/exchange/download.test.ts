import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { refreshCase } from '#cases/detail/refresh.ts';
import { syncCompanyArea } from '#core/area.ts';
import { idO_getNextNumeroDoc } from '#core/counters.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { tell } from '#ui/dialogs.ts';
import { answer } from '../../../backoffice/answer.ts';
import { linkDocument } from '../../../backoffice/cases/demo.ts';
import { changeDocument } from '../../../backoffice/documents/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { answerAlerts } from '../../../test/alerts.ts';
import { amount } from '../../../test/amount.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { orderWith } from '../../../test/order.ts';
import { seasonsOf, typesOf, vatCodesOf } from '../configuration.ts';
import { usableSeasons } from '../rules/seasons.ts';
import { documentArea } from './area.ts';
import { downloadDocuments } from './download.ts';
import { idO_getInfoAz, lastGetInfoAzSync } from './information.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  const real = setTimeout;
  vi.stubGlobal('setTimeout', (work: () => void, time?: number) => real(work, time === 3000 ? 0 : time)); // nobody waits for the next attempt
  await logIn(db);
  await idO_getInfoAz(db);
});

/** Everything of a company's documents, without the local ids. */
async function content(company = 1): Promise<string[]> {
  const rows = await db.select<object>(sql`
    SELECT d.*, 0 AS id_app, r.*, 0 AS id_rigo_app, 0 AS id_testa_app, s.id_taglia, s.qta AS of_size
    FROM documenti d LEFT JOIN documenti_r r ON r.id_testa_app = d.id_app LEFT JOIN documenti_r_tg s USING (id_rigo_app) WHERE d.id_ditta = ${company}`);
  return rows.map((row) => JSON.stringify(row)).toSorted();
}
const ids = async () => (await db.select<{ id: string }>(sql`SELECT coalesce(nullif(id_doc_erp, ''), id_mrv) AS id FROM documenti ORDER BY id_app`)).map(({ id }) => String(id));

test('the configuration of all companies comes with one call, and an unreadable list replaces nothing', async () => {
  expect((await typesOf(2)).map(({ cod }) => cod)).toContain('ORD');
  expect((await seasonsOf(1)).map(({ idi }) => idi)).toContain('2024/25');
  expect((await vatCodesOf(1))[0]!.idi).not.toBe((await vatCodesOf(2))[0]!.idi);
  const kinds = () => db.select(sql`SELECT id_tipo_allegato, sn_upload FROM allegato_tipo WHERE area_allegato = 'DOCUM'`);
  const before = await kinds();
  expect(before).toContainEqual({ id_tipo_allegato: 3, sn_upload: 'S' });
  vi.stubGlobal('fetch', async () => Response.json({ addinfoaz: [{ idaz: 1, cdd: '<html>', iva: '', aree_doc: 'x', num: [{ ies: 7, cod: 'ORD', val: '12' }] }] }));
  lastGetInfoAzSync.value = 0;
  await idO_getInfoAz(db);
  expect([(await typesOf(1)).length > 0, await idO_getNextNumeroDoc(db, { company: 1, code: 'ORD', season: 7 }), lastGetInfoAzSync.value > 0]).toEqual([true, 13, true]);
  expect(await kinds()).toEqual(before);
});

test('a season without an end can be used although the server writes 0 for it, and goods are delivered at any time', async () => {
  const season = { ide: 9, idi: 'ANNO', tpi: 'E', sn: 'S', dini: 1, dfine: 0, dic: 0, dfc: 0 };
  vi.stubGlobal('fetch', async () => Response.json({ addinfoaz: [{ idaz: 1, vsgese: JSON.stringify([season]) }] }));
  await idO_getInfoAz(db);
  expect(usableSeasons(await seasonsOf(1), { tp_num: 'E', VICOS: 'C', delivery: Date.now() }, Date.now()).map(({ idi }) => idi)).toEqual(['ANNO']);
});

test('a company without documents leaves the others their types of attachments', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ addinfoaz: [{ idaz: 1, aree_doc: '[{ "id_tipo": 8, "desc": "Verbali" }]' }, { idaz: 2 }] }));
  await idO_getInfoAz(db);
  expect(await db.select(sql`SELECT id_tipo_allegato AS id FROM allegato_tipo WHERE area_allegato = 'DOCUM'`)).toEqual([{ id: 8 }]);
});

test('documents of the ERP come with their rows if the company lists their type, also after a blank', async () => {
  await replaceSettings(db, { FCDOC: 'OC, FT' }, 1);
  await downloadDocuments(db, { company: 1 });
  const types = await db.select(sql`SELECT DISTINCT cod_doc AS type FROM documenti JOIN documenti_r ON id_testa_app = id_app WHERE id_doc_erp <> '' ORDER BY 1`);
  expect(types).toEqual([{ type: 'FT' }, { type: 'OC' }]);
});

test.each(['first', 'later'])('wherever a %s download breaks off, nothing is lost, and the next one completes it', async (which) => {
  if (which === 'later') await downloadDocuments(db, { company: 2 });
  const since = which === 'later' ? Date.now() - 1 : undefined;
  await insert(db, 'documenti', [{ id_ditta: 2, id_doc_erp: '', id_sogg: '104', modificato_sn: 'S' }]);
  changeDocument(onServer(2), '901', { fields: { cod_pag: 'CONT' } });
  changeDocument(onServer(2), '902', { gone: true });
  await expectToSurvive(db, () => downloadDocuments(db, { company: 2, since }), () => content(2));
  expect((await content(2)).filter((row) => row.includes('"id_mrv":null') && row.includes('"id_doc_erp":""'))).toHaveLength(1);
});

test('a later download brings what has changed, and deletes what the server has deleted', async () => {
  await downloadDocuments(db, { company: 2 });
  const before = await ids();
  const since = Date.now() - 1;
  changeDocument(onServer(2), '901', { fields: { cod_pag: 'NEW', whenlog: Date.now() } });
  changeDocument(onServer(2), '902', { gone: true });
  changeDocument(onServer(2), 'E903', { gone: true });
  changeDocument(onServer(2), '904', { gone: true });
  await db.run(sql`UPDATE documenti SET modificato_sn = 'S' WHERE id_mrv = 904`);
  await downloadDocuments(db, { company: 2, since });
  expect(await ids()).toEqual(before.filter((id) => !['902', 'E903'].includes(id)));
  expect(await db.select(sql`SELECT cod_pag FROM documenti WHERE id_mrv = 901`)).toEqual([{ cod_pag: 'NEW' }]);
});

test('who has changed an order that was deleted on the server is told, until its unsent work is sent: then it is deleted here, too', async () => {
  const told = answerAlerts();
  const synchronise = () => syncCompanyArea(db, documentArea, 2);
  await synchronise();
  await db.run(sql`UPDATE documenti SET modificato_sn = 'S' WHERE id_mrv = 901`);
  changeDocument(onServer(2), '901', { gone: true });
  for (const left of [true, true, false]) {
    if (!left) await db.run(sql`UPDATE documenti SET modificato_sn = 'N' WHERE id_mrv = 901`);
    told.mockClear();
    await synchronise();
    expect([(await ids()).includes('901'), told.mock.calls.some(([{ message }]) => message === `${text('mob.Doc_KeptUnsent')}\nORD 7`)]).toEqual([left, left]);
  }
});

test('a row or size that comes twice is ordered once, but not rows whose ids are 0; a total can have a comma, and an amount that can not be read is missing', async () => {
  const row = { id_rigo_mrv: 7, id_articolo: 'A', qta: amount(2), taglie: [{ id_taglia: '40', qta: amount(2) }, { id_taglia: '40', qta: amount(2) }] };
  const righe = [row, { id_rigo_mrv: 8, id_articolo: 'A', unitario: 'n.d.' as never }, row, ...['B', 'C'].map((id_articolo) => ({ id_rigo_mrv: 0, id_rigo_erp: 0, id_articolo }))];
  changeDocument(onServer(2), '901', { fields: { righe, tot_imp: '12,50' as never } });
  await downloadDocuments(db, { company: 2 });
  expect(await db.select(sql`
    SELECT id_articolo, id_taglia, r.unitario, tot_imp FROM documenti d JOIN documenti_r r ON id_testa_app = id_app LEFT JOIN documenti_r_tg USING (id_rigo_app)
    WHERE id_mrv = 901 ORDER BY 1, 2 DESC`)).toEqual([['A', '40'], ['A', null], ['B', null], ['C', null]].map(([id_articolo, id_taglia]) => ({ id_articolo, id_taglia, unitario: 0, tot_imp: 12.5 })));
});

test('a document of the ERP can have the same id as one of the server', async () => {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url.replace('ie%3A902', 'ie%3AE903'), init));
    return new Response((await response.text()).replaceAll('E903', '902'), response);
  });
  for (let time = 1; time <= 2; time++) await downloadDocuments(db, { company: 1 });
  expect(await db.select(sql`SELECT id_mrv, id_doc_erp FROM documenti WHERE id_mrv = 902 OR id_doc_erp = '902' ORDER BY 1`)).toEqual([{ id_mrv: null, id_doc_erp: '902' }, { id_mrv: 902, id_doc_erp: '' }]);
});

test('a document that is open shows what a download has changed, and is reckoned with it', async () => {
  await downloadDocuments(db, { company: 2 });
  const [document] = await db.select<{ id_app: number }>(sql`SELECT id_app FROM documenti WHERE id_mrv = 901`);
  const order = orderWith({ ...document, id_ditta: 2 });
  const { buyer } = order.value;
  const since = Date.now() - 1;
  changeDocument(onServer(2), '901', { fields: { p_sco1: amount(50), whenlog: Date.now() } });
  await downloadDocuments(db, { company: 2, since });
  expect(order.value).toMatchObject({ p_sco1: 50, buyer });
});

test('after a complete download only listed documents and unsent work are left', async () => {
  await insert(db, 'documenti', [
    { id_ditta: 2, id_mrv: 1, id_doc_erp: '' }, { id_ditta: 2, id_doc_erp: 'E1' }, { id_ditta: 2, id_mrv: 2, id_doc_erp: '', tentato_invio: 'S' },
    { id_ditta: 2, id_doc_erp: '' }, { id_ditta: 1, id_mrv: 3, id_doc_erp: '' },
  ]);
  await downloadDocuments(db, { company: 2 });
  expect((await ids()).filter((id) => !id.includes('9'))).toEqual(['2', 'null', '3']);
  const all = await ids();
  for (const redoc of [[], [{ errmsg: null }]]) {
    vi.stubGlobal('fetch', async () => Response.json({ redoc }));
    await downloadDocuments(db, { company: 2 });
    await downloadDocuments(db, { company: 2, idCase: 5 });
    expect(await ids()).toEqual(all); // an empty list of a company deletes nothing
  }
});

test('an order that is sent while the list is on its way stays, although the list doesn’t name it', async () => {
  await insert(db, 'documenti', [{ id_ditta: 2, id_doc_erp: '' }]);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    await db.run(sql`UPDATE documenti SET id_mrv = 1 WHERE id_mrv IS NULL AND id_doc_erp = ''`);
    return response;
  });
  await downloadDocuments(db, { company: 2 });
  expect(await ids()).toContain('1');
});

test('the documents of one customer replace only its own', async () => {
  await insert(db, 'documenti', [{ id_ditta: 2, id_mrv: 1, id_doc_erp: '', id_sogg: '9999' }, { id_ditta: 2, id_mrv: 2, id_doc_erp: '', id_sogg: '104' }]);
  const sent = vi.spyOn(globalThis, 'fetch');
  await downloadDocuments(db, { company: 2, subject: { tipo: 'S', id: '9999' } });
  expect(await ids()).toEqual(['2']);
  expect(sent.mock.calls[0]![0]).not.toContain('appco');
});

test('documents older than the company wants are deleted once they are sent', async () => {
  await insert(db, 'cfg_prop', [{ codice: 'DAPPD', valore: '90', id_az_mrv: 2, ambiente: 'P' }]);
  changeDocument(onServer(2), '901', { fields: { dt_ord: Date.now() - 95 * 86_400_000 } });
  await insert(db, 'documenti', [{ id_ditta: 2, id_doc_erp: '', dt_ord: 1 }]);
  await downloadDocuments(db, { company: 2 });
  expect(await ids()).not.toContain('901');
  expect(await ids()).toContain('null');
});

test('the latest agreement with each customer and those of cases stay, however old they are', async () => {
  await insert(db, 'cfg_prop', [{ codice: 'DAPPD', valore: '90', id_az_mrv: 2, ambiente: 'P' }]);
  await insert(db, 'cfg_doc_accordi', [{ id_ditta: 2, cod_doc_erp: 'CM' }]);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: 5, id_doc_erp: 73 }]);
  const old = { id_ditta: 2, dt_ord: 5, id_sogg: '9104', cod_doc: 'CM' };
  await insert(db, 'documenti', [
    { ...old, id_doc_erp: '71' }, { ...old, id_doc_erp: '72', dt_ord: 4 }, { ...old, id_doc_erp: '73', dt_ord: 3 }, { ...old, id_doc_erp: '74', cod_doc: 'ORD' },
  ]);
  await downloadDocuments(db, { company: 2, since: Date.now() });
  expect((await ids()).slice(0, 2)).toEqual(['71', '73']);
});

test('an agreement that was deleted as old comes back for a case that is linked to it, and stays; one that the server doesn\'t have is looked for once', async () => {
  const idCase = 200_001;
  await insert(db, 'cfg_prop', [{ codice: 'DAPPD', valore: '90', id_az_mrv: 2, ambiente: 'P' }]);
  await insert(db, 'cfg_doc_accordi', [{ id_ditta: 2, cod_doc_erp: 'CM', sn_da_pratica: 'S' }]);
  const [old, latest] = [{ id_sogg: '104', cod_doc: 'CM', dt_ord: 5, id_pratica_t: idCase }, { id_sogg: '104', cod_doc: 'CM', dt_ord: 6 }];
  changeDocument(onServer(2), 'E903', { fields: old });
  changeDocument(onServer(2), 'E906', { fields: latest });
  const asked = vi.fn<(url: string) => void>();
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => { // the ERP has numbers with zeros before them, and cases don't
    asked(url);
    const response = await answer(new Request(url.replace('ie%3A0903', 'ie%3AE903'), init));
    return new Response((await response.text()).replaceAll('E903', '0903'), response);
  });
  const rows = () => db.select(sql`SELECT DISTINCT id_doc_erp AS id FROM documenti JOIN documenti_r ON id_testa_app = id_app WHERE dt_ord = 5`);
  await downloadDocuments(db, { company: 2 });
  expect(await ids()).not.toContain('0903');
  for (const id of [903, 999]) linkDocument(onServer(2), idCase, { id, erp: String(id), code: 'CM', number: id, date: 5 });
  await refreshCase(db, 2, idCase);
  expect(await rows()).toEqual([]); // without documents nothing would bring its changes
  await insert(db, 'cfg_prop', [{ codice: 'APPAT', valore: '_SURF', id_az_mrv: 2, ambiente: 'P' }]);
  await refreshCase(db, 2, idCase);
  expect(await rows()).toEqual([{ id: '0903' }]);
  await db.run(sql`DELETE FROM documenti WHERE id_doc_erp = '0903'`);
  for (const requests of [4, 1]) { // the changes, the documents of the case for each link, and the agreement
    asked.mockClear();
    await downloadDocuments(db, { company: 2, since: Date.now() });
    expect([asked.mock.calls.length, await rows()]).toEqual([requests, [{ id: '0903' }]]);
  }
});

test('if the line breaks while the agreements of many cases are looked for, the next download goes on there', async () => {
  await insert(db, 'cfg_doc_accordi', [{ id_ditta: 2, cod_doc_erp: 'CM', sn_da_pratica: 'S' }]);
  await insert(db, 'pratiche_t', [{ id_pratica_t: 5, id_ditta: 2, dt_apertura: 1, tipo: 'S', numero: '5' }]);
  await insert(db, 'pratiche_doc', Array.from({ length: 50 }, (_, i) => ({ id_pratica_t: 5, id_doc_erp: i + 1, cod_doc: 'CM' })));
  const requests = async (line: number): Promise<number> => {
    let sent = 0;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (++sent > line) throw new TypeError('Failed to fetch');
      return answer(new Request(url, init));
    });
    await downloadDocuments(db, { company: 2, since: Date.now() }).catch(() => {});
    return sent;
  };
  expect([await requests(31), await requests(Infinity), await requests(Infinity)]).toEqual([32, 21, 1]); // the first asks for the changes
});

test.each<[answered: string, reply: () => Response]>([
  ['with something else', () => new Response('<html>')], ['while it starts', () => new Response(null, { status: 503 })],
])('an agreement for which the server has answered %s doesn\'t stop the download, and comes with the next one', async (_, reply) => {
  await insert(db, 'cfg_doc_accordi', [{ id_ditta: 2, cod_doc_erp: 'CM', sn_da_pratica: 'S' }]);
  await insert(db, 'pratiche_t', [{ id_pratica_t: 5, id_ditta: 2, dt_apertura: 1, tipo: 'S', numero: '5' }]);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: 5, id_doc_erp: 'E903', cod_doc: 'CM' }] as unknown as NewRow<'pratiche_doc'>[]); // an id of the ERP can have letters
  const download = async (fetch: typeof reply | undefined): Promise<boolean> => {
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => (fetch && url.includes('E903') ? fetch() : answer(new Request(url, init))));
    await downloadDocuments(db, { company: 2, since: Date.now() });
    return (await ids()).includes('E903');
  };
  expect([await download(reply), await download(undefined)]).toEqual([false, true]);
});

test('a document that can not be fetched is asked for five times', async () => {
  address.value = serverAddress(['missing=getDocs']);
  await expect(downloadDocuments(db, { company: 2 })).rejects.toThrow(text('mob.G_ImpossibileCaricareDati'));
  let requests = 0;
  vi.stubGlobal('fetch', async () => {
    if (requests++ > 0) throw new TypeError('Failed to fetch');
    return Response.json({ redoc: [{ ics: '901' }] });
  });
  await expect(downloadDocuments(db, { company: 2 })).rejects.toThrow(text('mob.G_SincDocInterrotta'));
  expect(requests).toBe(6);
});

/** Answers requests for the document 901 in this way, and all others as usual. */
const answering901 = (reply: () => Response): void => {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => (decodeURIComponent(url).includes('ic:901') ? reply() : answer(new Request(url, init))));
};

test.each<[string, () => Response]>([
  ['an error', () => new Response(null, { status: 500 })], ['half an answer', () => new Response('{"redoc":[{"id_mrv":901,')], ['an empty answer', () => new Response()],
])('a document for which the server has only %s keeps no other away, and is asked for again until it comes', async (_, reply) => {
  answering901(reply);
  await syncCompanyArea(db, documentArea, 2);
  expect([(await ids()).includes('901'), (await ids()).length > 1]).toEqual([false, true]);
  expect(tell).toHaveBeenLastCalledWith(`${text('mob.Doc_NotDelivered')}<br>901: ${text('mob.G_ErroreSconosciuto')}`);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => answer(new Request(url, init)));
  await syncCompanyArea(db, documentArea, 2);
  expect(await ids()).toContain('901');
});

test('a document arrives also if the server writes a line break in a text as it was typed', async () => {
  answering901(() => new Response('{ "redoc": [\n{ "id_mrv": 901, "rif_sogg": "\\"Citofono\\"\n2 volte" }] }'));
  await downloadDocuments(db, { company: 2 });
  expect(await db.select(sql`SELECT rif_sogg FROM documenti WHERE id_mrv = 901`)).toEqual([{ rif_sogg: '"Citofono"\n2 volte' }]);
});

test('a document for which no answer ever comes stops only one synchronisation', async () => {
  answering901(() => { throw new TypeError('Failed to fetch'); });
  await expect(syncCompanyArea(db, documentArea, 2)).rejects.toThrow(text('mob.G_SincDocInterrotta'));
  await syncCompanyArea(db, documentArea, 2);
  expect([(await ids()).includes('901'), (await ids()).length > 1]).toEqual([false, true]);
});

test('however many documents the server can not deliver, the others and the changes of the office come from the second synchronisation on', async () => {
  const broken = /ic:90[1-9]|ie:E90[1-9]/; // the first nine in a row
  const asked = vi.fn<(id: string) => void>();
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const id = broken.exec(decodeURIComponent(url))?.[0];
    if (!id) return answer(new Request(url, init));
    asked(id);
    return new Response(null, { status: 500 });
  });
  await expect(downloadDocuments(db, { company: 1 })).rejects.toThrow(text('mob.G_SincDocInterrotta'));
  await downloadDocuments(db, { company: 1 });
  expect(await ids()).toContain('910');
  asked.mockClear();
  changeDocument(onServer(), '910', { fields: { cod_pag: 'NEW', whenlog: Date.now() } });
  await downloadDocuments(db, { company: 1, since: Date.now() - 1000 });
  expect(await db.select(sql`SELECT cod_pag FROM documenti WHERE id_mrv = 910`)).toEqual([{ cod_pag: 'NEW' }]);
  expect(asked).toHaveBeenCalledTimes(9); // once each
});

test('a server that delivers no document at all is not asked for each of them', async () => {
  const asked = vi.fn<() => Response>(() => new Response(null, { status: 503 }));
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => (decodeURIComponent(url).includes('"idadd":') ? asked() : answer(new Request(url, init))));
  await expect(downloadDocuments(db, { company: 2 })).rejects.toThrow(text('mob.G_SincDocInterrotta'));
  expect(asked).toHaveBeenCalledTimes(25); // five documents, each five times
});
