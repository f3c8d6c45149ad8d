// Downloads the discount matrix: discounts that depend on the category of the customer and on that of the article.
import { step } from '#base/failure.ts';
import { asAmount, asCode, asId, asNumber, listOf, mapOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince } from '#core/server/calls.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { notePricesChange } from './missing.ts';

/** A discount as the server sends it. */
const entry = recordOf({
  idtab: needed(asCode),
  /** The categories of customers and articles. */
  idcats: asId,
  idcata: asId,
  ord: asNumber,
  idsco: asId,
  sco1: asAmount,
  sco2: asAmount,
  sco3: asAmount,
  /** The first and the last time when it is valid. */
  dtini: asNumber,
  dtfin: asNumber,
  /** The only price list for which it is valid. */
  id_listino_base: asNumber,
});

const results = recordOf({
  tabscm: listOf(entry, 'idtab'),
  /** The categories of a block, and the rules by which customers or articles belong to them. */
  testecat: listOf(recordOf({ idtab: needed(asCode), ord: asNumber }), 'idtab'),
  righecat: listOf(recordOf({ idtesta: needed(asCode), tpcls: asCode, idcls: asCode }), 'idtesta', 'tpcls', 'idcls'),
});
type Results = Read<typeof results>;

interface Kind {
  /** The server's names for this kind: in the list of ids, and in a request. */
  readonly listed: 'tabscm' | 'catart' | 'catsog';
  readonly tipo: 'tab' | 'art' | 'sog';
  readonly key: Query;
  readonly tables: readonly [Query, ...Query[]];
  store(db: Sql, company: number, results: Results): Promise<void>;
}

const kinds: readonly Kind[] = [
  { listed: 'tabscm', tipo: 'tab', key: sql`id_tab_scm`, tables: [sql`tab_scm`], store: storeEntries },
  { listed: 'catart', tipo: 'art', key: sql`id_cat_art_t`, tables: [sql`cat_art_t`, sql`cat_art_r`], store: storeCategories('art') },
  { listed: 'catsog', tipo: 'sog', key: sql`id_cat_sog_t`, tables: [sql`cat_sog_t`, sql`cat_sog_r`], store: storeCategories('sog') },
];

/** The ids that the server has. The value is true for those that have changed. */
const listedIds = mapOf(Boolean);

/** Downloads what has changed in the discount matrix of a company since a time, or everything. */
export async function idList_syncScm(db: Sql, company: number, since?: number): Promise<void> {
  if (await idExt_getValoreCfgPropByCodice(db, 'CASCM', company) !== 'S') return; // the company has none
  const ask = <T>(payload: object, reader: Reader<T>): Promise<T> =>
    step('LISSCM 0', callServer(db, 'res/mobile/Listini/syncScoMag', { aziende: companySince(company, since), ...payload }, 'listini', reader));
  const visible = await ask({ prop: 'S' }, recordOf({ tabscm: listedIds, catart: listedIds, catsog: listedIds }));
  for (const { listed, tipo, key, tables, store } of kinds) {
    const all = visible[listed] ?? {};
    const rows = sql`ditta = ${company} AND ${key} IS NOT NULL`; // discounts without an id come with the configuration
    const stored = await db.select<{ id: string }>(sql`SELECT ${key} AS id FROM ${tables[0]} WHERE ${rows}`);
    const there = new Set(stored.map(({ id }) => id));
    await inBlocks({
      label: 'mob.Load_SincronizzoScoMag', items: Object.keys(all).filter((id) => !since || all[id] || !there.has(id)), size: 200,
      ask: (ids) => ask({ prop: 'N', tipo, blocco: ids.map((id) => `'${id}'`).join() }, recordOf({ results })),
      store({ results = {} }) {
        notePricesChange(company);
        return step('LISSCM 2', db.transaction((db) => store(db, company, results)));
      },
    });
    for (const table of tables) await step('LISSCM 1', db.run(sql`DELETE FROM ${table} WHERE ${rows} AND ${key} NOT IN ${oneOf(Object.keys(all))}`));
  }
}

async function storeEntries(db: Sql, company: number, { tabscm = [] }: Results): Promise<void> {
  await db.run(sql`DELETE FROM tab_scm WHERE ditta = ${company} AND id_tab_scm IN ${oneOf(tabscm.map(({ idtab }) => idtab))}`);
  await insert(db, 'tab_scm', tabscm.map((entry) => ({
    id_tab_scm: entry.idtab, ditta: company, id_cat_sog_t: entry.idcats, id_cat_art_t: entry.idcata, ordinamento: entry.ord ?? 0,
    id_sconto: entry.idsco, sco1: entry.sco1, sco2: entry.sco2, sco3: entry.sco3,
    data_ini: entry.dtini ?? 0, data_fin: entry.dtfin ?? 0, id_listino_base: entry.id_listino_base ?? 0,
  })));
}

function storeCategories(kind: 'art' | 'sog'): Kind['store'] {
  const [heads, rules, key] = [`cat_${kind}_t`, `cat_${kind}_r`, `id_cat_${kind}_t`];
  return async (db, company, { testecat = [], righecat = [] }) => {
    for (const table of [heads, rules]) await db.runMany(`DELETE FROM ${table} WHERE ${key} = ? AND ditta = ?`, testecat.map(({ idtab }) => [idtab, company]));
    await db.runMany(`INSERT INTO ${heads} (${key}, ditta, ordinamento) VALUES (?, ?, ?)`, testecat.map(({ idtab, ord = 0 }) => [idtab, company, ord]));
    await db.runMany(`INSERT INTO ${rules} (${key}, ditta, cod_tpcls, id_classif) VALUES (?, ?, ?, ?)`,
      righecat.map(({ idtesta, tpcls = '0', idcls = '0' }) => [idtesta, company, tpcls, idcls]));
  };
}
