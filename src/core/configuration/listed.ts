// What the server decides only once, and the user afterwards: which of his companies is the current one, and the language.
import type { Sql } from '#database/database.ts';
import { syncLan } from '#database/flags.ts';
import { oneOf, sql } from '#database/sql.ts';
import { refreshCompany } from '../company/company.ts';
import { removeCompany } from '../company/rows.ts';
import { unsentWork } from '../company/unsent.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';
import { removeFiles } from './files.ts';
import { getGlossario } from './language.ts';
import { textOf, type CompanyRecord } from './record.ts';
import { sentLanguage } from './stored.ts';

/** A company that the server no longer lists is the user's no more. The current one stays; without one it is the server's default, or the first. */
export async function keepListed(db: Sql, records: readonly CompanyRecord[]): Promise<void> {
  const listed = oneOf(records.map(({ idaz }) => idaz));
  const preferred = records.find(({ azdef }) => azdef === 'S')?.idaz ?? null;
  await db.run(sql`DELETE FROM aziende WHERE id_az_mrv NOT IN ${listed}`);
  await db.run(sql`
    UPDATE aziende SET azdef = 'S' WHERE id = (SELECT id FROM aziende ORDER BY id_az_mrv = ${preferred} DESC, id LIMIT 1)
    AND NOT EXISTS (SELECT id FROM aziende WHERE azdef = 'S')`);
  await refreshCompany(db);
  const left = await db.select<{ id: number }>(sql`SELECT DISTINCT id_az_mrv AS id FROM cfg_prop WHERE id_az_mrv IS NOT NULL AND id_az_mrv NOT IN ${listed}`);
  for (const { id } of left) {
    if ((await unsentWork(db, id)).length > 0) continue; // a later list removes it
    await removeCompany(db, id);
    await removeFiles(id);
  }
}

/** The language is the user's choice until the server sends another one than the time before. What was customised in the old one goes with it. */
export async function followLanguage(db: Sql, records: readonly CompanyRecord[]): Promise<void> {
  const sent = records.map((record) => textOf(record, 'lan')).findLast(Boolean);
  const chosen = await idExt_getValoreCfgPropByCodice(db, 'LANGD');
  if (!sent) return;
  const before = sentLanguage.value || sent;
  sentLanguage.value = sent;
  if (chosen && sent === before || sent === chosen) return;
  await db.run(sql`DELETE FROM glossario`);
  await replaceSettings(db, { LANGD: sent });
  syncLan.value = 'N'; // the next start fetches what there is in the new one
  await getGlossario(db, sent);
}
