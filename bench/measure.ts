/*
 * Times the database work of the app on one large company and returns milliseconds by name. The
 * upgrade and the fill functions of bench/company.ts run once each through took, as they change
 * the database; then each entry of lists is read five times through shortest. The entries name
 * customers, articles and nodes by the numbers that the fill functions give them, so a change of
 * the sizes there can leave a search here without results. Between the two parts company.value is
 * set to the company that was filled.
 */
import { idCat_interrogaCatalogo, type CatalogueSearch } from '#articles/query/catalogue.ts';
import { idArt_estrazioneArticoli, type ArticleSearch } from '#articles/query/list.ts';
import { idA_elaboraArticoliRecenti } from '#articles/query/recent.ts';
import { readValues } from '#catalogue/classes.ts';
import { idRubr_ricercaRubrica } from '#contacts/search.ts';
import { company } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { upgrade } from '#database/upgrade.ts';
import { headerWith } from '../test/order.ts';
import { fill, fillAddressBook, fillDocuments, fillPrices, today } from './company.ts';

const LIMIT = 60;

/** A document of the first customer, which has bought 1,000 articles and has prices of its own for 2,000. */
const document = headerWith({
  id_app: 1, id_sogg: '1', id_dest: null, FCDOC: 'ORD,PRE', dt_ord: today, dt_cons: null, tp_d_listino: '', listDoc: null, LPROM: '5', AHUPV: 'SL', GESCO: 0, VIPRZ: 'S',
  r_sco1: '5', r_sco2: null, r_sco3: null, cat_sog: [], GUMIS: '1C', TRECONF: 'ART', tp_art_conf: '', depositi: [{ cod: 'D1', desc: '' }, { cod: 'D2', desc: '' }],
}, { customer: '1', list: '1' });
/**
 * These helpers take the search first and the database later, so that lists can be written down
 * before a database exists. What a search names overrides the defaults, as it is spread last.
 */
const articles = (search: Partial<ArticleSearch> = {}) => (db: Sql) => idArt_estrazioneArticoli(db, { document, limit: LIMIT, ...search });
const recent = (offset: number) => (db: Sql) => idA_elaboraArticoliRecenti(db, { document, limit: LIMIT, offset });
const catalogue = (search: Partial<CatalogueSearch> = {}) => (db: Sql) =>
  idCat_interrogaCatalogo(db, { document, catalogue: { root: 1, buyer: document.buyer, date: null }, limit: LIMIT, ...search });
/**
 * Only documents with an empty id_doc_erp, which fill gives to every fourth document after the
 * first 50. The condition passed in becomes part of the query.
 */
const documents = (search: Query): Query => sql`
  SELECT * FROM vsg_documenti WHERE id_ditta = 1 AND id_doc_erp = '' AND ${search} ORDER BY dt_ord DESC, cod_doc, nr_doc_web DESC, id_app LIMIT 50`;
const backOffice = (search: Query): Query => sql`
  SELECT * FROM vsg_documenti_erp WHERE id_az_mrv = 1 AND ${search} ORDER BY dtd DESC, cod DESC, ndoc DESC, id_app LIMIT 50`;

/**
 * An entry is either a plain query or a function of the database. The values fit the stored data:
 * 150777 is prospect 777, behind the 150,000 contacts; 049999 is the padded code of customer
 * 49,999; and 8000000099999 is the barcode of article 99,999.
 */
const lists: Record<string, Query | ((db: Sql) => Promise<unknown>)> = {
  'address book': (db) => idRubr_ricercaRubrica(db, '', 0, 50),
  'address book, a name': (db) => idRubr_ricercaRubrica(db, 'ricci', 0, 50),
  'address book, a code': (db) => idRubr_ricercaRubrica(db, '049999', 0, 50),
  'ways to reach a customer': sql`SELECT * FROM vsg_contatti WHERE manager_id_json_sog = '777' ORDER BY tipo DESC, nome, id_dato, tipo_dato`,
  'ways to reach a prospect': sql`SELECT * FROM vsg_contatti WHERE manager_id_json = 150777 ORDER BY tipo DESC, nome, id_dato, tipo_dato`,
  'articles': articles(),
  'articles, page 150': articles({ offset: 149 * LIMIT }),
  'articles, a word': articles({ search: 'tassello' }),
  'articles, a code': articles({ search: 'A099999' }),
  'articles, only available ones': articles({ onlyAvailable: true }),
  'recent articles': recent(0),
  'recent articles, the last page': recent(15 * LIMIT),
  'node of a catalogue': catalogue({ node: 77 }),
  'node of a catalogue, a word': catalogue({ node: 77, search: 'tassello' }),
  'whole catalogue': catalogue(),
  'values for the filter of a catalogue': (db) => readValues(db, 1, 'C1'),
  'colours of an article': sql`SELECT * FROM vsg_art_colori WHERE id_az_mrv = 1 AND id_articolo = '777'`,
  'barcode': sql`SELECT * FROM vsg_art_alt WHERE id_az_mrv = 1 AND cod_alternativo = '8000000099999'`,
  'documents': documents(sql`TRUE`),
  'documents, a customer': documents(sql`rag_soc LIKE '%ricci t%'`),
  'back-office documents': backOffice(sql`TRUE`),
  'back-office documents, a customer': backOffice(sql`sog LIKE '%ricci t%'`),
  'rows of a document': sql`SELECT * FROM vsg_doc_r WHERE id_testa_app = 777 ORDER BY id_rigo_app`,
  'rows of a document, by size': sql`SELECT * FROM vsg_doc_r_tg WHERE id_testa_app = 777 ORDER BY id_rigo_app`,
};

/**
 * Drops the result of the work and returns only the time. If the work fails, the error goes on to
 * the caller and no time is returned.
 */
export async function took(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** The shortest of five times, because other programs may slow down a run. */
export async function shortest(work: () => Promise<unknown>): Promise<number> {
  // The runs follow one another, so they don't compete for the database. The work is repeated in
  // full, so it should only read.
  const runs: number[] = [];
  while (runs.length < 5) runs.push(await took(work));
  return Math.min(...runs);
}

/** Measures each piece of work in milliseconds, starting with an empty database. */
export async function measure(db: Sql): Promise<Record<string, number>> {
  // The properties are evaluated from top to bottom, and the order matters. The first upgrade
  // creates the tables, the address book starts the random numbers, and fill needs empty document
  // tables, so the documents of company 2 come after it. The second upgrade finds the finished,
  // full database.
  const times: Record<string, number> = {
    'upgrade from empty': await took(() => upgrade(db)),
    'storing the address book': await took(() => fillAddressBook(db)),
    'storing the prices': await took(() => fillPrices(db)),
    'storing the rest of the company': await took(() => fill(db)),
    'storing the documents': await took(() => fillDocuments(db)),
    'upgrade at the next start': await took(() => upgrade(db)),
  };
  // The stock rows have the cod_cont ESI, the same value as ESIST here. The other properties of
  // the company are kept.
  company.value = { ...company.value, id: 1, code: '001', settings: { ESIST: 'ESI' } };
  for (const [name, query] of Object.entries(lists)) times[name] = await shortest(() => (typeof query === 'function' ? query(db) : db.select(query)));
  return times;
}
