import { idRubr_ricercaRubrica } from '#contacts/search.ts';
import { company } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { upgrade } from '#database/upgrade.ts';
import { fill, fillAddressBook, fillPrices } from './company.ts';

// The ids of a page are chosen first, because an index is enough for them. The other columns are read for these ids only.
const articles = (search: Query): Query => sql`
  SELECT * FROM articoli WHERE id IN (SELECT id FROM articoli a WHERE id_az_mrv = 1 AND visibile_sn = 'S' AND ${search} ORDER BY descr_art, id LIMIT 30)
  ORDER BY descr_art, id`;
const node = (search: Query): Query => sql`
  SELECT * FROM vsg_cataloghi_art WHERE id_az_mrv = 1 AND id_catalogo = 77 AND ${search} ORDER BY descr_art, id_articolo LIMIT 24`;
const documents = (search: Query): Query => sql`
  SELECT * FROM vsg_documenti WHERE id_ditta = 1 AND id_doc_erp = '' AND ${search} ORDER BY dt_ord DESC, cod_doc, nr_doc_web DESC, id_app LIMIT 50`;
const backOffice = (search: Query): Query => sql`
  SELECT * FROM vsg_documenti_erp WHERE id_az_mrv = 1 AND ${search} ORDER BY dtd DESC, cod DESC, ndoc DESC, id_app LIMIT 50`;

const lists: Record<string, Query | ((db: Sql) => Promise<unknown>)> = {
  'address book': (db) => idRubr_ricercaRubrica(db, '', 0, 50),
  'address book, a name': (db) => idRubr_ricercaRubrica(db, 'ricci', 0, 50),
  'address book, a code': (db) => idRubr_ricercaRubrica(db, '049999', 0, 50),
  'ways to reach a customer': sql`SELECT * FROM vsg_contatti WHERE manager_id_json_sog = '777' ORDER BY tipo DESC, nome, id_dato, tipo_dato`,
  'ways to reach a prospect': sql`SELECT * FROM vsg_contatti WHERE manager_id_json = 150777 ORDER BY tipo DESC, nome, id_dato, tipo_dato`,
  'articles': articles(sql`TRUE`),
  'articles, a word': articles(sql`cod_art || ' ' || descr_art LIKE '%tassello%'`),
  'articles, a code': articles(sql`cod_art || ' ' || descr_art LIKE '%A099999%'`),
  'node of a catalogue': node(sql`TRUE`),
  'node of a catalogue, a word': node(sql`cod_art_descr LIKE '%tassello%'`),
  'whole catalogue': articles(sql`EXISTS (SELECT 1 FROM catalogo_art WHERE id_padre = 1 AND id_articolo = a.id_articolo)`),
  'colours of an article': sql`SELECT * FROM vsg_art_colori WHERE id_az_mrv = 1 AND id_articolo = '777'`,
  'barcode': sql`SELECT * FROM vsg_art_alt WHERE id_az_mrv = 1 AND cod_alternativo = '8000000099999'`,
  'documents': documents(sql`TRUE`),
  'documents, a customer': documents(sql`rag_soc LIKE '%ricci t%'`),
  'back-office documents': backOffice(sql`TRUE`),
  'back-office documents, a customer': backOffice(sql`sog LIKE '%ricci t%'`),
  'rows of a document': sql`SELECT * FROM vsg_doc_r WHERE id_testa_app = 777 ORDER BY id_rigo_app`,
  'rows of a document, by size': sql`SELECT * FROM vsg_doc_r_tg WHERE id_testa_app = 777 ORDER BY id_rigo_app`,
};

async function took(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Measures each piece of work in milliseconds, starting with an empty database. */
export async function measure(db: Sql): Promise<Record<string, number>> {
  const times: Record<string, number> = {
    'upgrade from empty': await took(() => upgrade(db)),
    'storing the address book': await took(() => fillAddressBook(db)),
    'storing the prices': await took(() => fillPrices(db)),
    'storing the rest of the company': await took(() => fill(db)),
    'upgrade at the next start': await took(() => upgrade(db)),
  };
  company.value = { ...company.value, id: 1 };
  for (const [name, query] of Object.entries(lists)) {
    const runs: number[] = [];
    while (runs.length < 5) runs.push(await took(() => (typeof query === 'function' ? query(db) : db.select(query))));
    times[name] = Math.min(...runs); // the shortest time, because other programs may slow down a run
  }
  return times;
}
