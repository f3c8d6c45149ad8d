// A large company, the same at every run.
import { storeItemPrices } from '#articles/prices/item-prices.ts';
import type { PersonRecord } from '#contacts/record.ts';
import { storePeople } from '#contacts/store.ts';
import { device_inserisciSogAddInfo } from '#contacts/terms.ts';
import type { Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import type { Tables } from '#database/rows.ts';
import type { DocumentRecord } from '#documents/storage/record.ts';
import { storeServerCopy } from '#documents/storage/server-copy.ts';

const customers = 50_000;
const articles = 100_000;
const priceLists = 10;
const ownPrices = 50_000;
const contacts = 150_000;
/**
 * Prospects take the numbers that follow those of the contacts: prospect n has the id 150,000 + n,
 * so they run from 150,001 to 155,000 and share none with a contact.
 */
const prospects = 5_000;
const stock = 300_000;
const documents = 10_000;
const rowsPerDocument = 20;
/** The documents of the first customer. */
const busy = 50;
/**
 * Articles are spread over the nodes 2 to 501, because 1 is the root. With 100,000 articles a node
 * holds about 200.
 */
const nodes = 500;

const names = ['Rossi', 'Bianchi', 'Ferrari', 'Russo', 'Esposito', 'Romano', 'Colombo', 'Ricci', 'Marino', 'Greco', 'Bruno', 'Gallo', 'Conti', 'Costa'];
const firstNames = ['Anna', 'Luca', 'Marta', 'Paolo', 'Elena', 'Marco', 'Sara', 'Dario', 'Irene', 'Aldo'];
const things = ['Vite', 'Dado', 'Rondella', 'Staffa', 'Cerniera', 'Maniglia', 'Piastra', 'Gancio', 'Molla', 'Perno', 'Guarnizione', 'Tassello'];
const kinds = ['zincata', 'inox', 'ottone', 'nera', 'lunga', 'corta', 'doppia', 'rinforzata'];
const day = 86_400_000;
export const today = Date.UTC(2025, 0, 1);

/**
 * The state of the generator, shared by the fill functions here. fillAddressBook sets it to 1 and
 * has to run first: before that it is undefined, and any number drawn would be NaN. From 1 it goes
 * to 48271, so below(10) gives 1. The product stays under 2^53 and is therefore exact. One more
 * draw, or another order of the fill functions, changes the values drawn afterwards.
 */
let state: number;
/** A number from 0 up to, but not including, `end`. It looks random, but is the same at every run. */
const below = (end: number): number => (state = state * 48271 % 2147483647) % end;
const of = <T>(values: readonly T[]): T => values[below(values.length)]!;

/**
 * Draws whole cents, so that no value has more than two decimals: amount(20) divides a number from
 * 0 to 1999 by 100 and gives 0 to 19.99.
 */
const amount = (end: number): Amount => below(100 * end) / 100 as unknown as Amount;

/** Stores `count` rows in blocks, as a download does. */
async function store<T extends keyof Tables>(db: Sql, table: T, count: number, row: (n: number) => NewRow<T>): Promise<void> {
  // The blocks are stored one after the other. The last one is cut to what is left, so 200 colours
  // become a single insert of 200 rows.
  for (let from = 1; from <= count; from += 1000) await insert(db, table, block(1000, from, count, row));
}

/** The records of a block as the server sends them. */
const block = <T>(size: number, from: number, count: number, record: (n: number) => T): T[] =>
  Array.from({ length: Math.min(size, count - from + 1) }, (_, i) => record(from + i));

/** Stores the address book as its download does. */
export async function fillAddressBook(db: Sql): Promise<void> {
  // Starting again from 1 makes the data the same even if the process has filled another database
  // before.
  state = 1;
  const people: readonly [count: number, record: (n: number) => PersonRecord][] = [
    [customers, (n) => ({
      ti: 'S', ids: String(n), fn: `${of(names)} ${of(things)} ${n}`, ln: 'Srl', tps: 'C', cods: String(n).padStart(6, '0'), ci: 'Milano', pr: 'MI', op: `02 ${n}`,
      lstem: [{ email: `info@${n}.example` }], lis: [{ prg: 1, idl: String(below(10)) }],
    })],
    [contacts, (n) => {
      const [ln, fn] = [of(names), of(firstNames)];
      // Every tenth contact belongs to a prospect, with an id from 150,001 to 155,000; the others
      // belong to a customer from 1 to 50,000. The + 1 is needed because below starts at 0 and ids
      // start at 1.
      const owner = n % 10 ? { mis: String(below(customers) + 1) } : { mi: contacts + below(prospects) + 1 };
      return { ti: 'C', idc: n, fn, ln, cp: `333 ${n}`, em: `${fn}.${ln}@example.it`, ...owner };
    }],
    [prospects, (n) => ({ ti: 'P', idc: contacts + n, fn: `${of(things)} ${of(names)} ${n}` })],
  ];
  for (const [count, record] of people) {
    for (let from = 1; from <= count; from += 500) await storePeople(db, block(500, from, count, record), 1);
  }
  const terms = { cdp: 'RB30', ddp: 'RiBa 30 gg', blocco: 'N', st1: '5' };
  // Customers have one record each. The record of a prospect also names a random customer in
  // idsgg, so only idProsp tells the two kinds apart.
  for (const [count, record] of [
    [customers, (n: number) => ({ idsgg: String(n), ...terms })],
    [prospects, (n: number) => ({ idsgg: String(below(customers) + 1), idProsp: contacts + n, ...terms })],
  ] as const) {
    for (let from = 1; from <= count; from += 400) await device_inserisciSogAddInfo(db, 1, block(400, from, count, record));
  }
}

/** Stores prices as their download does. Every article has one in each list; ten customers have 2,000 prices of their own, others one or none. */
export async function fillPrices(db: Sql): Promise<void> {
  const always = { dtin: 0, dtfi: today + 1000 * day, cdum: 'PZ' };
  // In the first group n runs through the lists of one article before it goes on to the next: 21
  // to 30 are the prices of article 3, and 25 is its price in list 5. In the second, 1 to 20,000
  // give 2,000 prices to each of the customers 1 to 10, and the rest go to random customers. The P
  // keeps the uni of the two groups apart.
  const prices: readonly [count: number, record: (n: number) => Parameters<typeof storeItemPrices>[2][number]][] = [
    [priceLists * articles, (n) => ({ ...always, uni: String(n), val: amount(100), idl: String(n % priceLists), ida: String(Math.ceil(n / priceLists)) })],
    [ownPrices, (n) => ({ ...always, uni: `P${n}`, val: amount(100), idsg: String(n <= 20_000 ? Math.ceil(n / 2000) : below(customers) + 1), ida: String(below(articles) + 1) })],
  ];
  for (const [count, price] of prices) {
    for (let from = 1; from <= count; from += 250) await storeItemPrices(db, 1, block(250, from, count, price), { full: true });
  }
}

/** Stores documents of another company as their download does, one after the other. */
export async function fillDocuments(db: Sql): Promise<void> {
  for (let n = 1; n <= 1000; n++) {
    // Rows are numbered in steps of 100 for each document: the first has 100 to 129, the second
    // 200 to 229. More than 100 rows in a document would give the same id twice.
    const righe = Array.from({ length: 30 }, (_, i) => ({
      id_rigo_mrv: n * 100 + i, id_articolo: String(below(articles) + 1), cod_um: 'PZ', qta: amount(20), unitario: amount(100), id_iva: '22', taglie: [{ id_taglia: '1', qta: amount(20) }],
    }));
    // The ids start at 1,000,001, above the 1 to 10,000 that fill uses. Company 2 keeps these
    // documents out of the document lists that are measured for company 1, although they lie in
    // the same tables.
    const record: DocumentRecord = { id_mrv: 1_000_000 + n, id_ditta: 2, id_sogg: String(n), cod_doc: 'ORD', nr_doc_web: n, dt_ord: today, id_mob_crea: 99, whenlog: today, righe };
    await storeServerCopy(db, record, { types: [] });
  }
}

/**
 * Expects empty tables and a generator that fillAddressBook has started. Customers and prospects
 * are referred to by number only, so the ranges here must match those of the address book.
 */
export async function fill(db: Sql): Promise<void> {
  await store(db, 'aziende', 1, () => ({ id_az_mrv: 1, cod_ditta: '001', ambiente: 'E' }));
  await store(db, 'articoli', articles, (n) => ({
    id_articolo: String(n), id_az_mrv: 1, cod_art: `A${String(n).padStart(6, '0')}`, descr_art: `${of(things)} ${of(kinds)} ${n}`,
    um_v: 'PZ', visibile_sn: below(10) ? 'S' : 'N', cod_iva: '22',
  }));
  await store(db, 'catalogo', 1, () => ({ id_padre: 1, id_az_mrv: 1, descr: 'Catalogo' }));
  await store(db, 'catalogo_art', articles, (n) => ({ id_catalogo: below(nodes) + 2, id_articolo: String(n), id_padre: 1 }));
  await store(db, 'colori', 200, (n) => ({ id_colore: String(n), cod_colore: `C${n}`, des_colore: `Colore ${n}`, id_az_mrv: 1 }));
  await store(db, 'art_colori', articles, (n) => ({
    id_articolo: String(below(articles) + 1), cod_esercizio: n % 2 ? '2024' : '2025', id_colore: String(below(200) + 1), id_az_mrv: 1,
  }));
  await store(db, 'art_alt', articles, (n) => ({ id_articolo: String(n), id_az_mrv: 1, tipo: 'U', cod_alternativo: `80${String(n).padStart(11, '0')}` }));
  // Two rows for each article, one of each class: 5 and 6 both belong to article 3, as C1 and C2.
  await store(db, 'attributi', 2 * articles, (n) => ({
    id_cls: String(n), id_az_mrv: 1, cod_cls: n % 2 ? 'C1' : 'C2', area: 'art', id_oggetto: String(Math.ceil(n / 2)), codice: String(below(40)), id_classif: '1',
  }));
  // Each article gets three rows, 100,000 apart. As 100,000 leaves a remainder of 1 when divided
  // by 3, they fall into three different depots: article 1 has n = 100,000, 200,000 and 300,000,
  // which are D1, D2 and *. With a number of articles divisible by 3, all three would be in the
  // same depot.
  await store(db, 'magazzino', stock, (n) => ({
    id_articolo: String(n % articles + 1), id_az_mrv: 1, cod_dep: n % 3 ? `D${n % 3}` : '*', cod_cont: 'ESI', tpum: 'V', um: 'PZ', valore: amount(500),
  }));
  // The first 50 documents belong to customer 1. Of the others, every twentieth belongs to a
  // prospect and has an empty id_sogg, and every fourth has an empty id_doc_erp. Document 60 is
  // both, 64 has a customer but no id_doc_erp, and 51 has both.
  await store(db, 'documenti', documents, (n) => ({
    id_app: n, id_mrv: n, id_doc_erp: n % 4 || n <= busy ? String(n) : '', id_ditta: 1, id_sogg: n <= busy ? '1' : n % 20 ? String(below(customers) + 1) : '',
    id_prosp: n % 20 || n <= busy ? null : contacts + below(prospects) + 1, cod_doc: of(['ORD', 'PRE']), nr_doc_web: n, nr_doc_erp: n,
    dt_ord: today - below(700) * day, tot_imp: amount(1000), stato: 'C',
  }));
  // Rows 1 to 20 belong to document 1, rows 21 to 40 to document 2. The 50 documents of customer 1
  // thus have 1,000 rows.
  await store(db, 'documenti_r', documents * rowsPerDocument, (n) => ({
    id_testa_app: Math.ceil(n / rowsPerDocument), id_testa_mrv: Math.ceil(n / rowsPerDocument), id_articolo: String(below(articles) + 1), id_colore: String(below(200) + 1),
    qta: amount(20), unitario: amount(100), tipo_r: 'A',
  }));
  // One size for each row above. The rows were stored without an id_rigo_app of their own, so n
  // only meets the right row if documenti_r was empty and numbers them from 1. That is why
  // fillDocuments comes after fill.
  await store(db, 'documenti_r_tg', documents * rowsPerDocument, (n) => ({ id_rigo_app: n, id_taglia: String(n % 5), qta: amount(20) }));
  await store(db, 'mail_doc', documents, (n) => ({ id_doc_app: n, id_doc_mrv: n, id_az_mrv: 1, esito_invio: of(['OK', 'ERR', null]) }));
}
