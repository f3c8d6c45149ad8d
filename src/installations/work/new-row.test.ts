import { beforeEach, expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import type { CaseListRow } from '#cases/case.ts';
import { datiSog, infoComm } from '#contacts/subject.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { idO_getInfoAz } from '#documents/exchange/information.ts';
import { vatId } from '../../../backoffice/documents/configuration.ts';
import { logIn } from '../../../test/log-in.ts';
import type { AgreedWork, StoredWork } from './list.ts';
import { idImp_creaRicambioImp, rowFrom, setArticolo } from './new-row.ts';
import type { WorkPlace } from './place.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
  await idO_getInfoAz(db);
  infoComm.value = null;
  await insert(db, 'listini', [{ id_ditta: 1, id_listino: 1, sn_iva: 'N' }, { id_ditta: 1, id_listino: 2, sn_iva: 'S' }]);
});

const place = (settings: Settings = {}): WorkPlace =>
  ({ head: { id_ditta: 1, id_pratica_t: 5 } as CaseListRow, settings, node: 7, texts: { installation: '', groups: '', components: '' }, agreement: undefined });
const article = (own: Partial<PricedArticle> = {}): PricedArticle =>
  ({ id_articolo: '1001', um_v: 'PZ', sn_magazzino: 'S', cod_iva: '10', id_listino_std: 1, prezzo: 8, sco1: 10, ...own }) as unknown as PricedArticle;
const vat = (code: string): number => Number(vatId(1, code));
const forCases = { DOIVA: 'S', ARIVA: 'S' };

test.each<[string, Settings, Partial<PricedArticle>, customer: string, ofCases: number | null, expected: number | null]>([
  ['that of the article', {}, {}, '', null, vat('10')],
  ['that of the customer', {}, {}, vatId(1, '22'), null, vat('22')],
  ['the same rate, but included in the price', {}, { id_listino_std: 2 as never }, vatId(1, '22'), null, vat('22I')],
  ['the one that the customer has for cases', forCases, {}, vatId(1, '22'), vat('E15'), vat('E15')],
  ['none, because the server decides on it', forCases, {}, vatId(1, '22'), null, null],
])('the VAT of a new row: %s', async (_, settings, own, sogivid, id_iva_pra_man, expected) => {
  infoComm.value = { sogivid } as never;
  datiSog.value = { id_iva_pra_man } as never;
  expect((await idImp_creaRicambioImp(db, place(settings), 'R', article(own))).id_iva).toBe(expected);
});

test('a row that is opened again keeps what was chosen by hand, until it gets another article', async () => {
  const settings = { DPRIC: 'A;B', DPRIC_DESC: 'Main;Van' };
  const stored = { id_pratica_art_app: 3, id_iva: vat('4'), importo: 5, cod_deposito: 'B', des_deposito: 'Van', sn_doc_generato: 'N' } as unknown as StoredWork;
  const opened = await rowFrom(db, place(settings), stored, article());
  expect(opened).toMatchObject({ id_iva: vat('4'), importo: 5, cod_deposito: 'B' });
  expect(await setArticolo(db, place(settings), opened, article())).toMatchObject({ id_iva: vat('10'), importo: 8, p1: 10, cod_deposito: 'B' });
  expect(await rowFrom(db, place(settings), { ...stored, cod_deposito: null }, article())).toMatchObject({ des_deposito: 'Main' });
});

test('a row of the agreement keeps its terms, and says which depot it means', async () => {
  const agreed = { tipo_rigo: 'R', qta: 2, importo: 50, p1: 5, id_rigo_erp: 31, id_iva: vat('22'), cod_deposito: 'B' } as unknown as AgreedWork;
  expect(await rowFrom(db, place({ DPRIC: 'A;B', DPRIC_DESC: 'Main;Van' }), agreed, article())).toMatchObject({
    id_pratica_art_app: null, id_pratica_imp_r: 7, qta: 2, importo: 50, p1: 5, rif_id_doc_r: 31, id_iva: vat('22'), cod_deposito: 'B', des_deposito: 'Van',
  });
});
