// Downloads the catalogues of a company. Each is a tree of nodes with articles.
import { newArticles } from '#articles/download/new-articles.ts';
import { eachPicture, fitted, idCat_downloadImg } from '#articles/pictures/picture.ts';
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { safeName } from '#base/safe-name.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { companySince, listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';

type Id = string | number;

/** A node of a catalogue. The articles name it by its `idcat`. */
interface Node {
  readonly idcat?: Id;
  /** The link of its picture. */
  readonly img?: string;
  readonly items?: readonly Node[];
}

/** A catalogue as the server sends it. */
interface Catalogue {
  readonly id_padre: Id;
  readonly descr?: string;
  readonly nav?: Node;
  /** Filters of its own. */
  readonly flt?: unknown;
  /** The ids of its price lists: a list, the JSON text of a list, or a single id. */
  readonly idl?: Id | readonly Id[] | null;
  /** The season. */
  readonly idese?: string;
  /** The time for which its prices are valid. */
  readonly dt_lis?: number;
  readonly sn_vis_img?: string;
  /** "N" if it has not changed. */
  readonly sync?: string;
}

/** An article in a node. */
interface Place { readonly ida: Id; readonly idc: Id }

/** Downloads the catalogues of a company that have changed since a time, or all. Those that the server no longer lists are deleted. */
export async function idS_GetCatalogs(db: Sql, company: number, since?: number): Promise<void> {
  const haveArticlesCome = newArticles(company);
  const aziende = companySince(company, haveArticlesCome.value ? undefined : since);
  const catalogues = await step('1 - SyncCata', listFromServer<Catalogue>(db, 'GetCatalogs', { aziende, opec: 'getCatalogo' }, 'catalogs'));
  await inBlocks({
    label: 'mob.G_Cata', items: catalogues.filter(({ sync }) => sync !== 'N'), size: 1,
    ask: ([catalogue]) => step('0 - SyncCata',
      listFromServer<Place>(db, 'GetCatalogs', { aziende: `${company}_`, opec: 'getCataArt', idcat: catalogue!.id_padre }, 'catart')),
    async store(places, [catalogue]) {
      const { id_padre, nav = {}, flt } = catalogue!;
      await step('CAT 3', idOrdWriteJSON('Cataloghi', String(Number(id_padre)), flt ? { ...nav, flt } : nav));
      await step('CAT 3', store(db, company, catalogue!, places));
      await step('CAT 4', idCat_DownloadImagesCat(Number(id_padre), nav));
    },
  });
  await step('CAT 2', removeOthers(db, company, catalogues.map(({ id_padre }) => id_padre)));
  haveArticlesCome.value = false;
}

async function store(db: Sql, company: number, { id_padre, descr, idl, idese, dt_lis, sn_vis_img }: Catalogue, places: readonly Place[]): Promise<void> {
  const id = Number(id_padre);
  const lists = new Set(String(idl ?? '').match(/[^\s,"[\]]+/g));
  await db.transaction(async (db) => {
    await remove(db, company, [id]);
    await insert(db, 'catalogo', [{
      id_padre: id, id_az_mrv: company, descr, path_nav: `Cataloghi/${id}.json`, dt_syncro: Date.now(), idese, dt_lis, sn_vis_img,
    }]);
    await insert(db, 'catalogo_listini', [...lists].map((id_listino) => ({ id_padre: id, id_az_mrv: company, id_listino })));
    if (places.length === 0) return; // its articles stay
    await db.run(sql`DELETE FROM catalogo_art WHERE id_padre = ${id}`);
    await insert(db, 'catalogo_art', lastOfEach(places, ({ ida, idc }) => `${ida} ${idc}`)
      .map(({ ida, idc }) => ({ id_articolo: String(ida), id_catalogo: Number(idc), id_padre: id })));
  });
}

/** Downloads the pictures of all nodes. They are named after their nodes. */
const idCat_DownloadImagesCat = (catalogue: number, tree: Node): Promise<void> =>
  eachPicture('mob.Load_ScaricoImgNodi', nodesIn(tree).filter(({ img }) => img), ({ idcat, img }) =>
    idCat_downloadImg(`Cataloghi/img-${catalogue}/${safeName(String(idcat))}`, fitted(img!, '', 50)));

const nodesIn = ({ items = [] }: Node): Node[] => items.flatMap((node) => [node, ...nodesIn(node)]);

/** Deletes the catalogues that the server no longer lists. */
async function removeOthers(db: Sql, company: number, listed: readonly Id[]): Promise<void> {
  const gone = await db.select<{ id: number }>(sql`SELECT id_padre AS id FROM catalogo WHERE id_az_mrv = ${company} AND id_padre NOT IN ${oneOf(listed)}`);
  const ids = gone.map(({ id }) => id);
  await db.transaction(async (db) => {
    await remove(db, company, ids);
    await db.run(sql`DELETE FROM catalogo_art WHERE id_padre IN ${oneOf(ids)}`);
  });
  for (const id of ids) for (const path of [`${id}.json`, `img-${id}`]) await dataFolder.remove(`Cataloghi/${path}`);
}

async function remove(db: Sql, company: number, catalogues: readonly number[]): Promise<void> {
  for (const table of [sql`catalogo`, sql`catalogo_listini`]) {
    await db.run(sql`DELETE FROM ${table} WHERE id_az_mrv = ${company} AND id_padre IN ${oneOf(catalogues)}`);
  }
}
