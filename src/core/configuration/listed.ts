// The current company and the language: the server sets them at first, later the user chooses them.
import type { Sql } from '#database/database.ts';
import { blockPerTabScm, syncLan } from '#database/flags.ts';
import { oneOf, sql } from '#database/sql.ts';
import { refreshCompany } from '../company/company.ts';
import { removeCompany } from '../company/rows.ts';
import { unsentWork } from '../company/unsent.ts';
import { estraiProprietaLastSync } from '../last-sync.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';
import { removeFiles } from './files.ts';
import { getGlossario } from './language.ts';
import type { CompanyRecord } from './record.ts';
import { sentLanguage } from './stored.ts';

/**
 * Removes companies that the server no longer lists, and their data if nothing in it is unsent. If the list is only a part, none is removed.
 * There is always a current company among the others. With `inUse` the current one stays until the next full synchronisation: an order can be open, and would go
 * on with the customers and articles of another company, which can have the same ids.
 */
export async function keepListed(db: Sql, records: readonly CompanyRecord[], { isPart, inUse }: { readonly isPart: boolean; readonly inUse: boolean }): Promise<void> {
  const listed = oneOf(records.map(({ idaz }) => idaz));
  const preferred = records.find(({ texts }) => texts.azdef === 'S')?.idaz ?? null;
  if (!isPart) await db.run(sql`DELETE FROM aziende WHERE id_az_mrv NOT IN ${listed} AND NOT (azdef IS 'S' AND ${Number(inUse)})`);
  await db.run(sql`
    UPDATE aziende SET azdef = 'S' WHERE id = (SELECT id FROM aziende ORDER BY id_az_mrv = ${preferred} DESC, id LIMIT 1)
    AND NOT EXISTS (SELECT id FROM aziende WHERE azdef = 'S')`);
  await refreshCompany(db);
  if (isPart) return;
  const left = await db.select<{ id: number }>(sql`
    SELECT DISTINCT id_az_mrv AS id FROM cfg_prop
    WHERE id_az_mrv IS NOT NULL AND id_az_mrv NOT IN ${listed} AND id_az_mrv NOT IN (SELECT id_az_mrv FROM aziende)`);
  for (const { id } of left) {
    if ((await unsentWork(db, id)).length > 0) continue; // a later download removes it
    await removeCompany(db, id);
    await removeFiles(id);
    blockPerTabScm.value = blockPerTabScm.value.filter((other) => other !== String(id));
    await estraiProprietaLastSync(db); // if the company comes back, everything is downloaded
  }
}

/** Keeps the language that the user chose until the server sends a different one than before. The texts customised in the old language are deleted then. */
export async function followLanguage(db: Sql, records: readonly CompanyRecord[]): Promise<void> {
  const sent = records.findLast(({ texts }) => texts.lan)?.texts.lan;
  const chosen = await idExt_getValoreCfgPropByCodice(db, 'LANGD');
  if (!sent) return;
  const before = sentLanguage.value || sent;
  sentLanguage.value = sent;
  if (chosen && sent === before || sent === chosen) return;
  await db.run(sql`DELETE FROM glossario`);
  await replaceSettings(db, { LANGD: sent });
  syncLan.value = 'N'; // the next start downloads the texts customised in the new language
  await getGlossario(db, sent);
}
