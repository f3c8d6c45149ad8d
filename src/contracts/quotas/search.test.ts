import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { dataFolder } from '#device/files.ts';
import { allOf, type Source } from '#ui/source.ts';
import { importCatalogue } from '../download/catalogue.ts';
import { idContHlv_caricaJsonAnagrafiche } from '../download/people.ts';
import { bought, sale, traded } from '../rules/price/sample.ts';
import { noFilter, type QuotaFilter } from '../rules/quota-filter.ts';
import { idAggContr_checkDbVer } from '../schema/upgrade.ts';
import { idContrHlv_calcolaStrutTipoPosti } from './choices.ts';
import type { Quota } from './quotas.ts';
import { idContrHlv_quoteSoggetto, lostQuotas, quotasForSale, quotasOfCustomers } from './search.ts';

const year = (number: number): number => new Date(2025 + number, 0, 1).getTime();
const week = 7 * 86_400_000;

/** A suite with an entry for each of some years. */
const suite = (ir: string, code: string, building: string, entry: object, years = [0, 1]): object[] => years.map((n, i) => ({
  ir, cdd: 'HV3', ip: `${year(n)};${year(n) + week}`, pi: 5000, ...entry,
  ...(i === 0 && { ca: `${code};Suite`, cs: [[code.slice(0, 2), 'HOTEL'], [building, 'PROD'], ['T1', 'TIPO']].map(([c, ct]) => ({ c: c!, d: `${c}.`, ct: ct! })), ml: 4, ua: 'PL' }),
}));

const forSale = { di: 1 };
const owned = { di: 0, it: 104, pp: 105, r: 0, m: 4000, ctpag: 'S' };
const elements: object[] = [
  { paga_scad: [], pesi: [{ cs: 'S1', pm: 0.5 }] },
  ...suite('1', 'H1.12.A', 'S1', forSale), ...suite('2', 'H1.121.A', 'S2', { ...forSale, pi: 9000 }), ...suite('3', 'H2.12.B', 'S1', forSale, [1]),
  ...suite('4', 'H1.14.A', 'S1', { ...owned, di: 1, rn: 1, pr: 4500 }), ...suite('5', 'H1.15.A', 'S1', { ...owned, di: 1, rr: 1, r: 1 }),
  ...suite('6', 'H2.16.A', 'S1', owned), ...suite('7', 'H2.17.A', 'S1', { ...owned, ann: 'S' }), ...suite('8', 'H2.18.A', 'S1', { ...owned, r: 1, it: 107, ctpag: 'N' }),
];

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await idAggContr_checkDbVer(db);
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E', azdef: 'S' }]);
  await insert(db, 'anasog', [{ id_az_mrv: 3, tipo: 'S', id_sogg: '104', rag_soc_1: 'Rossi' }]);
  company.value = { ...company.value, id: 3, code: 'HV3' };
  await importCatalogue(db, 3, { conthv: elements });
  await dataFolder.write('Conthv/ana_rid.json', JSON.stringify({ conthv: [{ i: 104, r: 'Rossi Maria' }, { i: 107, r: "BIANCHI  D'ANGELO" }] }));
  await idContHlv_caricaJsonAnagrafiche();
});

const found = async (source: Source<Quota>): Promise<string> => (await allOf(source)).map(({ id_articolo }) => id_articolo).join();

test.each<[string, Partial<QuotaFilter>, string]>([
  ['everything that is for sale, by code', {}, '1,2,4,5,3'],
  ['a hotel', { hotel: 'H2' }, '3'],
  ['a building of a hotel', { hotel: 'H1', building: 'S2', type: 'T1', beds: 4 }, '2'],
  ['another number of beds', { beds: 2 }, ''],
  ['a room, but not those that begin with its number', { room: '12' }, '1,3'],
  ['a period', { period: 'b' }, '3'],
  ['a room and a period', { room: '12', period: 'A' }, '1'],
  ['a sign that has a meaning for the database', { room: '1_' }, ''],
  ['days that only some periods touch', { from: year(0) + week, to: year(0) + week }, '1,2,4,5'],
  ['prices as the fields show them', { lowest: '5.000,01', highest: '9.000,00' }, '2'],
])('the price list: %s', async (_, filter, quotas) => expect(await found(quotasForSale(db, { ...noFilter, ...filter }))).toBe(quotas));

test('a quota is listed once, with its latest entry that fits', async () => {
  const [first] = await allOf(quotasForSale(db, { ...noFilter, to: year(0) }));
  expect(first).toMatchObject({ data_inizio_per: year(0), des_hotel: 'H1.', posti_letto: 4, peso_molt_qr: 0.5 });
  const contract = sale([bought(5000, { id_articolo: '1', data_inizio_per: year(1) })]);
  expect((await allOf(quotasForSale(db, noFilter, contract)))[0]).toMatchObject({ id_articolo: '1', data_inizio_per: year(0) });
});

test.each([['VN', '1,2,3'], ['RN', '4'], ['RR', '5']])('a contract of the kind %s offers %s', async (tipo_doc, quotas) =>
  expect(await found(quotasForSale(db, noFilter, sale([], [], { tipo_doc })))).toBe(quotas));

test.each([
  ['a trade-in without a deed', 'C', 'RN', '', '4,6'], ['a trade-in with a deed', 'C', 'RR', '', '5,8'], ['any trade-in', 'C', null, '', '4,5,6,8'],
  ['the name of a holder', 'C', null, 'bian', '8'], ['a name with the signs of a keyboard', 'C', null, 'bianchi d’angelo ', '8'], ['a name that nobody has', 'C', null, 'verdi', ''],
  ['a mandate for a customer of the address book', 'M', 'RN', '', '4,6'], ['a mandate whose owner is not there', 'M', 'RR', '', ''],
] as const)('quotas of customers: %s', async (_, tipo_vendita, rogitato_SN, owner, quotas) =>
  expect(await found(quotasOfCustomers(db, { ...noFilter, owner }, sale([], [], { tipo_vendita, rogitato_SN })))).toBe(quotas));

test('a quota that is already traded in is not offered again, unless it has another entry', async () => {
  const rows = [0, 1].map((n) => traded(5000, { id_articolo: '6', data_inizio_per: year(n) }));
  const offered = (count: number): Promise<string> => found(quotasOfCustomers(db, noFilter, sale([], rows.slice(0, count), { rogitato_SN: 'RN' })));
  expect([await offered(1), await offered(2)]).toEqual(['4,6', '4']);
});

const buys = { tipo_riga: 'A', tp_intest: 'S', id_intest: '104' };
const tradesIn = { ...buys, tipo_riga: 'V' };
const another = { id_intest: '107' };
test.each([
  ['its holder has bought it: only he can trade it in', [buys], 'A'],
  ['somebody else has bought it', [{ ...buys, ...another }], 'A,V'],
  ['a prospect buys it who has the number of its holder', [{ ...buys, tp_intest: 'P' }], 'A,V'],
  ['its holder has traded it in: the company sells it', [tradesIn], 'V'],
  ['its holder has bought it, and traded it in since', [buys, tradesIn], 'A,V'],
  ['its holder has bought it after another one had traded it in', [{ ...tradesIn, ...another }, buys], 'A'],
  ['its holder has bought it, and somebody else since', [buys, { ...buys, ...another }], 'A,V'],
  ['a mandate is to sell it again', [{ ...tradesIn, tipo_vendita: 'M' }], ''],
])('a quota that is for sale can be bought and traded in, unless it is in another contract of the last days: %s', async (_, contracts, lost) => {
  for (const [i, { tipo_riga, ...contract }] of contracts.entries()) {
    await insert(db, 'contratti_hlv', [{ id_app: 9 - i, id_ditta: 3, tipo_vendita: 'C', step: 11, stato: 'S', whenlog: Date.now() + i, ...contract }]);
    await insert(db, 'contratti_hlv_r', [{ id_testa_app: 9 - i, id_articolo: '4', tipo_riga }]);
  }
  const quota = { id_articolo: '4', data_inizio_per: year(0), intestatario: 104, proprietario: 105 };
  expect((await lostQuotas(db, [bought(4500, quota), traded(4500, quota)])).map(({ quota }) => quota.tipo_riga).join()).toBe(lost);
});

test('the properties of a customer are the quotas that it owns or holds', async () =>
  expect([await found(idContrHlv_quoteSoggetto(db, '104')), await found(idContrHlv_quoteSoggetto(db, 107))]).toEqual(['4,5,6,7', '8']));

test('a hotel offers only its own buildings', async () => {
  const { buildings } = await idContrHlv_calcolaStrutTipoPosti(db, 'H2');
  expect(buildings).toEqual([['S1', 'S1.']]);
  expect(await idContrHlv_calcolaStrutTipoPosti(db, '')).toEqual({ hotels: [], buildings: [['S1', 'S1.'], ['S2', 'S2.']], types: [['T1', 'T1.']], beds: [[4, '4']] });
});
