// Downloads the stock of a company's articles, and the tables of delivery dates.
import { Failure, step } from '#base/failure.ts';
import { asText, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { refreshCompany } from '#core/company/company.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { companySince } from '#core/server/calls.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { newInDeliveries } from '../download/new-articles.ts';
import { deliveryTables, hasDeliveryTables, storeDeliveryTables } from './delivery-tables.ts';
import { idSMaga_getAllColorsSqlLite, idSMaga_insDatiMagazzino, stockRows } from './rows.ts';
import { accountsOf, askForStock, idSyncMaga_checkDecadiByDitta } from './server.ts';

/** Downloads the stock of all articles, and what has changed in the delivery tables since a time. Without articles there is nothing to ask for yet. */
export async function idSyncMagaArt(db: Sql, company: number, since?: number): Promise<void | 'again'> {
  const articles = await db.select<{ id: string }>(sql`SELECT DISTINCT id_articolo AS id FROM articoli WHERE id_az_mrv = ${company} ORDER BY id DESC`);
  if (articles.length === 0) return 'again';
  const hasPeriods = idSyncMaga_checkDecadiByDitta({ GEDEC: await idExt_getValoreCfgPropByCodice(db, 'GEDEC', company) });
  const haveArticlesCome = newInDeliveries(company);
  const from = hasPeriods && (haveArticlesCome.value || !await hasDeliveryTables(db, company)) ? undefined : since;
  const knownWarehouses = await idExt_getValoreCfgPropByCodice(db, 'ALLDEP', company);

  const { depositi = knownWarehouses, ...tables } = await step('SyncMag 0', askForStock(db, {
    aziende: companySince(company, from), idprope: 'S', gedec: String(hasPeriods),
  }, recordOf({ depositi: asText, ...deliveryTables })));
  await step('SyncMag 0', db.transaction(async (db) => {
    await replaceSettings(db, { ALLDEP: depositi }, company);
    if (hasPeriods) await storeDeliveryTables(db, company, tables, !from);
  }));
  await refreshCompany(db);
  if (hasPeriods) haveArticlesCome.value = false;

  const accounts = await accountsOf(db, company);
  const colours = await idSMaga_getAllColorsSqlLite(db, company);
  await inBlocks({
    label: 'mob.Load_LoadMagazzino', items: articles.map(({ id }) => id), size: 200,
    ask: (block) => step('SyncMag 2', askForStock(db, {
      aziende: String(company), artadd: block.map((id) => `,${id}`).join(''), depositi, gedec: hasPeriods, ...accounts,
    }, recordOf({ righe: stockRows }))),
    async store({ righe }, block) {
      if (!righe) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( SyncMag 1 )`);
      await step('SyncMag 1', idSMaga_insDatiMagazzino(db, company, { rows: righe, colours, old: sql`id_articolo IN ${oneOf(block)}` }));
    },
  });
}
