// Opens the catalogues of the current company.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { infoComm, type SubjectData } from '#contacts/subject.ts';
import { getIdDitta } from '#core/company/company.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import type { CatalogoRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import { leaveDocument } from '#docedit/open-document.ts';
import { idO_preparaListiniPerInsArt } from '#documents/customer-prices.ts';
import { documentHeader, idOrd_isDocInCorso } from '#documents/header.ts';
import { pricedFor } from '#documents/surroundings.ts';
import { onlyOrChosen } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import { currentCatalogue, findsPictures, type ClassOfCatalogue } from './current.ts';
import { idCat_loadDivisaListino, nobody, priceContext } from './price-context.ts';
import { nodesOf, type NodeRecord } from './rules/nodes.ts';
import { idCat_setCatI18N } from './stock-name.ts';

/** Opens a catalogue with its own prices. */
export async function openForEverybody(db: Sql): Promise<void> {
  leaveDocument();
  await Desk_openCatalogo(db);
}

/** Opens a catalogue with the prices of a customer. A prospect has those of its reference customer. */
export async function openForSubject(db: Sql, subject: SubjectData): Promise<void> {
  leaveDocument();
  await idO_preparaListiniPerInsArt(db, pricedFor({ subject, terms: infoComm.value! }) ?? '0', subject.rag_soc_ric);
  const prepared = priceContext.value;
  try {
    await Desk_openCatalogo(db);
  } finally {
    if (priceContext.value === prepared) priceContext.value = nobody; // otherwise a document was opened in the meantime, for which others count
  }
}

/** Lets the user choose a catalogue, and opens it with the prices that were prepared. It ends when the user leaves the catalogue. */
export async function Desk_openCatalogo(db: Sql): Promise<void> {
  if (getSyncRunning()) throw new Failure(text('mob.G_SyncInCorso'));
  await idCat_setCatI18N();
  const header = idOrd_isDocInCorso() ? documentHeader.value : null;
  const found = await idCat_searchCatalogo(db, header && header.VICOS !== 'N' ? header.cod_ese_stag : null);
  if (found.length === 0) throw new Failure(text('mob.CT_NoCat'));
  const catalogue = await onlyOrChosen(text('mob.G_Cata'), found, ({ descr }) => descr);
  if (!catalogue) return;
  const lists = header || priceContext.value.customer ? [] : await listsOf(db, catalogue);
  const list = await onlyOrChosen(text('mob.CT_ListinoDaApplicare'), lists, ({ des_listino }) => des_listino);
  if (list || lists.length === 0) await idCat_loadCatalog(db, catalogue, list?.id_listino ?? null);
}

/** The catalogues of the current company, or only those of a season. */
const idCat_searchCatalogo = (db: Sql, season: string | null): Promise<CatalogoRow[]> =>
  db.select(sql`SELECT * FROM catalogo WHERE id_az_mrv = ${getIdDitta()} ${season ? sql`AND idese = ${season}` : sql``} ORDER BY id`);

interface List { readonly id_listino: string; readonly des_listino: string | null }

const listsOf = (db: Sql, { id_padre }: CatalogoRow): Promise<List[]> => step('listini', db.select(sql`
  SELECT DISTINCT c.id_listino, l.des_listino FROM catalogo_listini c JOIN listini l ON l.id_listino = c.id_listino AND l.id_ditta = c.id_az_mrv
  WHERE c.id_padre = ${id_padre} AND c.id_az_mrv = ${getIdDitta()} ORDER BY c.rowid`), 'mob.G_ErroreCaricamentoCataloghi');

interface CatalogueFile { readonly items?: readonly NodeRecord[]; readonly flt?: readonly ClassOfCatalogue[] }

/** Opens a catalogue. Its own price list counts only as long as no customer is known. */
async function idCat_loadCatalog(db: Sql, { id_padre, descr, idese, dt_lis, sn_vis_img }: CatalogoRow, list: string | null): Promise<void> {
  const { items, flt = [] } = await step('LoadClsCat', idExt_readFileJson<CatalogueFile>(`Cataloghi/${id_padre}.json`));
  if (list) priceContext.value = { ...nobody, ...await idCat_loadDivisaListino(db, list) };
  if (sn_vis_img) findsPictures.value = sn_vis_img === 'S';
  const catalogue = {
    root: id_padre, title: descr ?? '', season: idese ?? '', date: dt_lis, list, nodes: nodesOf(items),
    filters: flt.filter(({ tip }) => tip === 'G'), details: flt.filter(({ tip }) => tip === 'D'),
  };
  currentCatalogue.value = catalogue;
  await open('idCatalogPage');
  if (currentCatalogue.value === catalogue) currentCatalogue.value = null; // otherwise another one has taken its place
}
