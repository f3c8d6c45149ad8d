// Downloads the catalogues of a company. Each is a tree of nodes with articles.
import { newArticles } from '#articles/download/new-articles.ts';
import { downloadPictureFiles, fitted } from '#articles/pictures/picture.ts';
import { step } from '#base/failure.ts';
import { asCode, asFlag, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { companySince, listFromServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { classList, nodeList, type NodeRecord } from './record.ts';

/** A catalogue as the server sends it. */
const catalogueRecord = recordOf({
  id_padre: needed(asNumber),
  descr: asText,
  nav: recordOf({ items: nodeList }),
  /** Classes of its own. */
  flt: classList,
  /** The ids of its price lists. They come as a list, as the JSON text of a list, or as a single id. */
  idl: (sent) => [...new Set(JSON.stringify(sent ?? '').match(/[^\s,"[\]\\]+/g))],
  /** The season. */
  idese: asCode,
  /** The time for which its prices are valid. */
  dt_lis: asNumber,
  sn_vis_img: asFlag,
  /** "N" if it has not changed. */
  sync: asFlag,
});
type Catalogue = Read<typeof catalogueRecord>;

/** An article in a node. */
const place = recordOf({ ida: needed(asCode), idc: needed(asNumber) });

/** Downloads the catalogues of a company that have changed since a time, or all. Those that the server no longer lists are deleted. */
export async function idS_GetCatalogs(db: Sql, company: number, since?: number): Promise<void> {
  const haveArticlesCome = newArticles(company);
  const ask = (since?: number): Promise<readonly Catalogue[]> => step('1 - SyncCata',
    listFromServer(db, 'GetCatalogs', { aziende: companySince(company, since), opec: 'getCatalogo' }, 'catalogs', listOf(catalogueRecord, 'id_padre')));
  const there = await step('CAT 2', db.select<{ id: number }>(sql`SELECT id_padre AS id FROM catalogo WHERE id_az_mrv = ${company}`));
  const isMissing = ({ id_padre, sync }: Catalogue): boolean => sync === 'N' && !there.some(({ id }) => id === id_padre);
  let catalogues = await ask(haveArticlesCome.value ? undefined : since);
  if (catalogues.some(isMissing)) catalogues = await ask(); // one that the user may see again has not changed
  await inBlocks({
    label: 'mob.G_Cata', items: catalogues.filter(({ sync }) => sync !== 'N'), size: 1,
    ask: ([catalogue]) => step('0 - SyncCata',
      listFromServer(db, 'GetCatalogs', { aziende: `${company}_`, opec: 'getCataArt', idcat: catalogue!.id_padre }, 'catart', listOf(place, 'ida', 'idc'))),
    async store(places, [catalogue]) {
      const { id_padre, nav = {}, flt } = catalogue!;
      await step('CAT 3', idOrdWriteJSON('Cataloghi', String(id_padre), { ...nav, flt }));
      await step('CAT 3', store(db, company, catalogue!, places));
      await step('CAT 4', idCat_DownloadImagesCat(id_padre, nav.items));
    },
  });
  for (const { id_padre, sync } of catalogues) if (sync === 'N') await step('CAT 4', idCat_DownloadImagesCat(id_padre)); // those that the server could not deliver
  await step('CAT 2', removeOthers(db, company, catalogues.map(({ id_padre }) => id_padre)));
  haveArticlesCome.value = false;
}

async function store(db: Sql, company: number, { id_padre: id, descr, idl = [], idese, dt_lis, sn_vis_img }: Catalogue, places: readonly Read<typeof place>[]): Promise<void> {
  await db.transaction(async (db) => {
    await remove(db, company, [id]);
    await insert(db, 'catalogo', [{
      id_padre: id, id_az_mrv: company, descr, path_nav: `Cataloghi/${id}.json`, dt_syncro: Date.now(), idese, dt_lis, sn_vis_img,
    }]);
    await insert(db, 'catalogo_listini', idl.map((id_listino) => ({ id_padre: id, id_az_mrv: company, id_listino })));
    if (places.length === 0) return; // its articles stay
    const others = sql`SELECT id_az_mrv FROM catalogo WHERE id_padre = ${id} AND id_az_mrv <> ${company}`;
    await db.run(sql` -- the server names only articles of this company, but others may have the same catalogue
      DELETE FROM catalogo_art WHERE id_padre = ${id} AND id_articolo NOT IN (
        SELECT id_articolo FROM articoli WHERE id_az_mrv IN (${others})
        EXCEPT SELECT id_articolo FROM articoli WHERE id_az_mrv = ${company}
        EXCEPT SELECT value FROM ${oneOf(places.map(({ ida }) => ida))})`);
    await insert(db, 'catalogo_art', places.map(({ ida, idc }) => ({ id_articolo: ida, id_catalogo: idc, id_padre: id })));
  });
}

/** Downloads the pictures of all nodes. They are named after their nodes. */
function idCat_DownloadImagesCat(catalogue: number, nodes?: readonly NodeRecord[]): Promise<void> {
  const folder = `Cataloghi/img-${catalogue}`;
  const pictures = nodesIn(nodes).flatMap(({ idcat, img }) => (img ? { path: `${folder}/${idcat}`, link: fitted(img, '', 50) } : []));
  return downloadPictureFiles({ label: 'mob.Load_ScaricoImgNodi', folder, pictures, all: Boolean(nodes) });
}

const nodesIn = (nodes: readonly NodeRecord[] = []): NodeRecord[] => nodes.flatMap((node) => [node, ...nodesIn(node.items)]);

/** Deletes the catalogues that the server no longer lists. Their trees, pictures and articles stay if another company has the same catalogue. */
const removeOthers = (db: Sql, company: number, listed: readonly number[]): Promise<void> => db.transaction(async (db) => {
  const gone = await db.select<{ id: number; shared: 0 | 1 }>(sql`
    SELECT id_padre AS id, EXISTS (SELECT 1 FROM catalogo o WHERE o.id_padre = c.id_padre AND o.id_az_mrv <> c.id_az_mrv) AS shared
    FROM catalogo c WHERE id_az_mrv = ${company} AND id_padre NOT IN ${oneOf(listed)}`);
  await remove(db, company, gone.map(({ id }) => id));
  const unused = gone.filter(({ shared }) => !shared).map(({ id }) => id);
  await db.run(sql`DELETE FROM catalogo_art WHERE id_padre IN ${oneOf(unused)}`);
  await deleteFiles(db, unused.flatMap((id) => [`data/Cataloghi/${id}.json`, `data/Cataloghi/img-${id}`] as const));
});

async function remove(db: Sql, company: number, catalogues: readonly number[]): Promise<void> {
  for (const table of [sql`catalogo`, sql`catalogo_listini`]) {
    await db.run(sql`DELETE FROM ${table} WHERE id_az_mrv = ${company} AND id_padre IN ${oneOf(catalogues)}`);
  }
}
