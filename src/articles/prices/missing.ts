// Whether prices are missing on the device. Then the next one that is found would count, and nobody would notice.
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { getJsonLastSyncroDate, subjectSyncTime } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { blockPerTabScm } from '#database/flags.ts';
import { oneOf, sql } from '#database/sql.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import type { PriceContext } from '../priced-article.ts';

/** Notes that a download has begun to replace the prices or discounts of a company. Until it is complete, an old one may be gone and the new one not here yet. */
export function notePricesChange(company: number): void {
  blockPerTabScm.value = [...new Set([...blockPerTabScm.value, String(company)])];
}

/** The price lists whose prices are all here, also those that have none. An older version of the app didn't note them: then nothing is known until the next download. */
export const pricedLists = (company: number) => stored<readonly string[]>(`pricedLists_${company}`, []);

/** Notes that all prices are here that the server has, also those of the lists that are in use. */
export async function noteAllPrices(db: Sql, company: number, used: readonly string[]): Promise<void> {
  const found = await db.select<{ id: string }>(sql`SELECT DISTINCT id_listino AS id FROM listini_art WHERE id_az_mrv = ${company} AND id_listino IS NOT NULL`);
  pricedLists(company).value = [...new Set([...used, ...found.map(({ id }) => id)])];
}

/** Whether there are articles, but no prices at all: the first synchronisation has ended among the articles, or right after them. */
const hasOnlyArticles = async (db: Sql, company: number): Promise<boolean> => (await db.select(sql`
  SELECT 1 FROM articoli WHERE id_az_mrv = ${company} AND NOT EXISTS (SELECT 1 FROM listini_art WHERE id_az_mrv = ${company}) LIMIT 1`)).length > 0;

/** Whether prices that count for a customer of the current company may be missing. */
async function arePricesMissing(db: Sql, customer: string | null): Promise<boolean> {
  const company = getIdDitta();
  if (blockPerTabScm.value.includes(String(company))) return true;
  if (!getJsonLastSyncroDate()[`${company}|_LIST`]) return hasOnlyArticles(db, company);
  const lists = pricedLists(company).value;
  const [unknown] = lists.length === 0 ? [] : await db.select(sql`
    SELECT 1 FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto = ${customer} AND progressivo <> 0 AND id_listino NOT IN ${oneOf(lists)} LIMIT 1`);
  return unknown !== undefined;
}

/** Whether the documents of a customer were never downloaded. */
const areDocumentsMissing = async (db: Sql, customer: string | null): Promise<boolean> =>
  customer !== null && !await subjectSyncTime(db, { area: '_DOCU', tp_object: 'SOG_S', id_object: customer, id_ditta: getIdDitta() });

/**
 * Whether the user wants to write something with prices although some may be missing. He is told what to synchronise for them. Prices come from earlier documents, too,
 * if the last sales or an agreement count.
 */
export async function acceptsMissingPrices(
  db: Sql, { buyer: { customer }, AHUPV }: Pick<PriceContext, 'buyer' | 'AHUPV'>, needsDocuments = /[SC]/.test(AHUPV),
): Promise<boolean> {
  const missing = [
    ...await arePricesMissing(db, customer) ? [text('mob.Doc_MissingPrices')] : [],
    ...needsDocuments && await areDocumentsMissing(db, customer) ? [text('mob.Doc_MissingSales')] : [],
  ];
  return missing.length === 0 || idOrd_openConfirm(text('mob.G_Attenzione'), [...missing, `${text('mob.G_Proseguire')}?`].join('<br>'));
}
