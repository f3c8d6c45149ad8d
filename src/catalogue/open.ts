// Opens the catalogues of the current company.
import { signal } from '@preact/signals-core';
import { everybody, idCat_loadDivisaListino, idO_preparaListiniPerInsArt, type Buyer } from '#articles/buyer.ts';
import { Failure, step } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Party } from '#contacts/subject.ts';
import { getIdDitta } from '#core/company/company.ts';
import { readSent } from '#core/server/unreadable.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import type { CatalogoRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import type { Order } from '#documents/header.ts';
import { isDeliveredInSeason } from '#documents/rules/features.ts';
import { onlyOrChosen } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import type { Catalogue } from './catalogue.ts';
import { catalogueFile } from './record.ts';
import { nodesOf } from './rules/nodes.ts';
import { idCat_setCatI18N } from './stock-name.ts';

/** Opens a catalogue with the prices of a customer. A prospect has those of its reference customer. */
export async function openForSubject(db: Sql, party: Party): Promise<void> {
  const buyer = await idO_preparaListiniPerInsArt(db, party);
  await Desk_openCatalogo(db, { buyer: { ...buyer, customer: buyer.customer ?? '0' } }); // without a reference customer a prospect has no prices
}

/** For whom a catalogue is opened: somebody, everybody, or a document to which its articles are added. */
interface Purpose { readonly buyer?: Buyer; readonly order?: Order }

/** Lets the user choose a catalogue, and opens it. It ends when the user leaves the catalogue. */
export async function Desk_openCatalogo(db: Sql, { order, buyer = order?.value.buyer ?? everybody }: Purpose = {}): Promise<void> {
  if (getSyncRunning()) throw new Failure(text('mob.G_SyncInCorso'));
  await idCat_setCatI18N();
  const found = await idCat_searchCatalogo(db, order && isDeliveredInSeason(order.value) ? order.value.cod_ese_stag : null);
  if (found.length === 0) throw new Failure(text('mob.CT_NoCat'));
  const catalogue = await onlyOrChosen(text('mob.G_Cata'), found, ({ descr }) => descr);
  if (!catalogue) return;
  const lists = order || buyer.customer ? [] : await listsOf(db, catalogue); // they count only as long as no customer is known
  const list = await onlyOrChosen(text('mob.CT_ListinoDaApplicare'), lists, ({ des_listino }) => des_listino);
  if (!list && lists.length > 0) return;
  const priced = list ? { ...buyer, list: list.id_listino, ...await idCat_loadDivisaListino(db, list.id_listino) } : buyer;
  await open('idCatalogPage', { order, catalogue: await idCat_loadCatalog(catalogue, priced) });
}

/** The catalogues of the current company, or only those of a season. */
const idCat_searchCatalogo = (db: Sql, season: string | null): Promise<CatalogoRow[]> =>
  db.select(sql`SELECT * FROM catalogo WHERE id_az_mrv = ${getIdDitta()} ${season ? sql`AND idese = ${season}` : sql``} ORDER BY id`);

interface List { readonly id_listino: string; readonly des_listino: string | null }

const listsOf = (db: Sql, { id_padre }: CatalogoRow): Promise<List[]> => step('listini', db.select(sql`
  SELECT DISTINCT c.id_listino, l.des_listino FROM catalogo_listini c JOIN listini l ON l.id_listino = c.id_listino AND l.id_ditta = c.id_az_mrv
  WHERE c.id_padre = ${id_padre} AND c.id_az_mrv = ${getIdDitta()} ORDER BY c.rowid`), 'mob.G_ErroreCaricamentoCataloghi');

/** Whether the articles that a filter finds have pictures. A catalogue that doesn't say so does as the one before. */
const findsPictures = shared(false);

async function idCat_loadCatalog({ id_padre, descr, idese, dt_lis, sn_vis_img }: CatalogoRow, buyer: Buyer): Promise<Catalogue> {
  const { items, flt = [] } = readSent(catalogueFile, await step('LoadClsCat', idExt_readFileJson(`Cataloghi/${id_padre}.json`)), 'getCatalogo') ?? {};
  if (sn_vis_img) findsPictures.value = sn_vis_img === 'S';
  return {
    root: id_padre, title: descr ?? '', season: idese ?? '', date: dt_lis, buyer, nodes: nodesOf(items), withPictures: true, findsPictures: findsPictures.value,
    filters: flt.filter(({ tip }) => tip === 'G'), values: signal({}), details: flt.filter(({ tip }) => tip === 'D'),
  };
}
