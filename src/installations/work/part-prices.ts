// The articles that can be used for work on a case, with the prices of its customer.
import { idO_preparaListiniPerInsArt } from '#articles/buyer.ts';
import type { PriceContext, PricedArticle } from '#articles/priced-article.ts';
import { acceptsMissingPrices } from '#articles/prices/missing.ts';
import { articleOn, idArt_estrazioneArticoli, type ArticleSearch } from '#articles/query/list.ts';
import { idArt_estraiGruppiCategorieSog } from '#articles/query/matrix.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { idExt_getArticoliPerClsFiltro } from '#core/classes/filter.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { hasDocuments } from '#core/company/modules.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { subjectDiscounts } from '#documents/rules/subject-discounts.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { Source } from '#ui/source.ts';
import { isStored, type ListedWork } from './list.ts';
import type { WorkPlace } from './place.ts';
import { classOf, type RowType } from './rules/row-types.ts';
import type { WorkArticle } from './rules/work-row.ts';
import { currentSeason } from './season.ts';
import { serialsOf } from './serials.ts';

type Terms = Pick<ArticleSearch, 'document' | 'division' | 'agreement' | 'spareParts'>;

/** What the prices depend on. It is read once for each place, and not for every row that is opened. */
const known = new WeakMap<WorkPlace, Promise<Terms>>();

function termsFor(db: Sql, place: WorkPlace): Promise<Terms> {
  const terms = known.get(place) ?? readTerms(db, place);
  known.set(place, terms);
  terms.catch(() => known.delete(place));
  return terms;
}

/** Makes sure that articles can be found for a case: they are always those of the current company. */
function checkCompany({ id_ditta }: CaseListRow): void {
  if (id_ditta !== getIdDitta()) throw new Failure(text('mob.Imp_AltraAzienda'));
}

async function readTerms(db: Sql, { head, party, settings, agreement }: WorkPlace): Promise<Terms> {
  checkCompany(head);
  const season = await currentSeason(head.id_ditta!);
  const buyer = await idO_preparaListiniPerInsArt(db, party); // without a look at the stock: old data must not keep a technician from reporting work
  const cat_sog = await idArt_estraiGruppiCategorieSog(db, buyer.customer);
  const { r_sco1, r_sco2, r_sco3 } = subjectDiscounts(party.terms);
  return {
    document: {
      buyer, id_app: null, dt_ord: Date.now(), dt_cons: null, tp_d_listino: '', cod_ese_stag: season, listDoc: null, LPROM: null, AHUPV: 'N', GESCO: 0, cat_sog, r_sco1, r_sco2, r_sco3,
      VIPRZ: 'S', // work is in no document yet whose type could hide its prices
      GUMIS: '1', TRECONF: '', tp_art_conf: '', depositi: setting('ALLDEP').split(',').filter(Boolean).map((cod) => ({ cod, desc: '' })),
    } satisfies PriceContext,
    division: head.id_divisione ? Number(head.id_divisione) : null,
    agreement: settings.PZACC === 'S' ? agreement?.id_app ?? null : null,
    spareParts: true,
  };
}

/** The cases for which the user wants to report work although prices may be missing. */
const accepted = new WeakSet<CaseListRow>();

/** Whether articles can be found for a case, and the user wants to choose one. If prices may be missing, he is asked once for each case. */
export async function mayChoosePart(db: Sql, place: WorkPlace): Promise<boolean> {
  checkCompany(place.head);
  if (accepted.has(place.head)) return true;
  const { document } = await termsFor(db, place);
  if (!await acceptsMissingPrices(db, document, await mayLackAgreement(db, place))) return false;
  accepted.add(place.head);
  return true;
}

/** Whether the prices of an agreement count for a case, and none was found. */
const mayLackAgreement = async (db: Sql, { head, settings, agreement }: WorkPlace): Promise<boolean> =>
  settings.PZACC === 'S' && !agreement && Boolean(head.id_soggetto) && hasDocuments()
  && (await db.select(sql`SELECT 1 FROM cfg_doc_accordi WHERE id_ditta = ${head.id_ditta} LIMIT 1`)).length > 0;

interface Search { readonly search: string; readonly type: RowType; /** One of the type's values. Without it any value of the class will do. */ readonly value: string }

/** Finds the articles of a type. */
export async function idImp_cercaRicambi(db: Sql, place: WorkPlace, { search, type, value }: Search): Promise<Source<PricedArticle>> {
  const terms = await termsFor(db, place);
  const ids = idExt_getArticoliPerClsFiltro('art', [{ cod: classOf(place.settings, type).code, tipo: 'V', ...(value && { val: value }) }]);
  return { tables: [], page: (offset, limit) => idArt_estrazioneArticoli(db, { ...terms, search, ids, offset, limit }) };
}

/**
 * Finds the article of a row in a list. For stored work it may no longer be sold. If the device doesn't have it any more, the work keeps its depot, and its serial
 * numbers can be changed.
 */
export async function partOf(db: Sql, place: WorkPlace, row: ListedWork): Promise<WorkArticle> {
  const [terms, id] = [await termsFor(db, place), String(row.id_articolo)];
  if (isStored(row)) {
    return await articleOn(db, terms.document, { article: id, date: terms.document.dt_ord })
      ?? { id_articolo: id, sn_magazzino: 'N', sn_matricole: (await serialsOf(db, row.id_pratica_art_app)).length > 0 ? 'S' : 'N' };
  }
  const [article] = await idArt_estrazioneArticoli(db, { ...terms, ids: sql`${id}` });
  if (!article) throw new Failure(text('mob.Imp_ArtNonInAnagrafica'));
  return article;
}

/** The values of a type that articles have. The first one finds all of them, if there are several. */
export async function valuesOf(db: Sql, { head, settings }: WorkPlace, type: RowType): Promise<Options> {
  const { code, values } = classOf(settings, type);
  const found = await db.select<{ codice: string; descrizione: string | null }>(sql`
    SELECT codice, max(descrizione) AS descrizione FROM attributi
    WHERE id_az_mrv = ${head.id_ditta} AND area = 'art' AND cod_cls = ${code} AND codice IN ${oneOf(values)} GROUP BY codice ORDER BY codice`);
  const options = found.map(({ codice, descrizione }) => [codice, descrizione ?? codice] as const);
  return options.length > 1 ? [['', '- - -'], ...options] : options;
}
