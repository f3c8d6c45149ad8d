// Deletes the user's data, so that the app is as it was before the first login.
import { step } from '#base/failure.ts';
import { keys } from '#base/keys.ts';
import { loadStored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { unsentWork } from '#core/company/unsent.ts';
import { storeLogin, type Login } from '#core/server/login.ts';
import { secrets, type SettingCode } from '#core/setting-codes.ts';
import type { Database, Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { deleteCookies } from '#device/browser.ts';
import { beginOwnDocuments, dataFolder, documentsFolder, downloadFolder } from '#device/files.ts';
import { getOsType } from '#device/identity.ts';
import { unregisterPush } from '#device/push.ts';
import { askToDestroy } from '#ui/dialogs.ts';

/** Settings of the installation, which stay when the user's data is deleted. */
const lasting = ['url', 'DBVER', 'DBSVE', 'THEME', 'APPVE', 'AGGAP'];

/** Stored values that stay, too. */
const ofDevice = ['UUID', 'ownDocuments'];

/** The tables and views of the contracts. They are created again when they are needed. */
const ofContracts = {
  VIEW: ['vsg_contr_hlv_r', 'vsg_contratti_hlv'],
  TABLE: [
    'contratti_hlv', 'contratti_hlv_r', 'pagamenti_piano', 'per_hlv_doc_contratti', 'per_hlv_holval', 'per_hlv_hotel', 'per_hlv_matrice',
    'per_hlv_moduli', 'per_hlv_ope', 'per_hlv_pag', 'per_hlv_pesi_molt', 'per_hlv_sepa',
  ],
};

/** Asks whether the user's data can be deleted, and lists unsent work. */
export async function isSureToErase(db: Sql, title: string, question: string): Promise<boolean> {
  const unsent = await unsentWork(db);
  const lost = unsent.length > 0 ? ['', text('mob.G_UnsentLost'), ...unsent] : [];
  return askToDestroy(title, [question, ...lost].join('<br>'), text('mob.Doc_Elimina'));
}

const run = (db: Sql, text: string): Promise<number> => db.run({ text, params: [] });

/** Empties the database except for the settings of the installation and those in `codes`. The next start finds no user, and deletes the other stored data. */
export const eraseUserData = (db: Sql, codes: readonly SettingCode[] = []): Promise<void> => step('2', db.transaction(async (db) => {
  const kept = await db.select<{ codice: string; valore: string }>(sql`
    SELECT codice, valore FROM cfg_prop WHERE codice IN ${oneOf([...lasting, ...codes])} ORDER BY id`);
  const values = { ...Object.fromEntries(lasting.map((code) => [code, ''])), ...Object.fromEntries(kept.map(({ codice, valore }) => [codice, valore])) };
  const tables = await db.select<{ name: string }>(sql`SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'`);
  for (const { name } of tables) await run(db, `DELETE FROM "${name}"`);
  for (const [kind, names] of Object.entries(ofContracts)) for (const name of names) await run(db, `DROP ${kind} IF EXISTS ${name}`);
  await db.runMany(`INSERT INTO cfg_prop (codice, valore, ambiente) VALUES (?, ?, 'A')`, Object.entries(values));
}), 'mob.G_ImpossibileAggiornareDati');

/**
 * Deletes the user's data, and starts the app again: with another login if one is given. Whatever else is under way stops before, and can store nothing any more.
 * This never returns, so that the mask stays until the end.
 */
export async function startAnew(db: Database, login?: Login): Promise<never> {
  await db.last(async (db) => {
    if (login) await storeLogin(db, login);
    await eraseUserData(db, login ? ['scad_auto', 'user', ...secrets] : []);
  });
  location.reload(); // so that nothing stays in memory either
  return new Promise(() => {});
}

/** Deletes the data that a former user has left outside the tables, also what is still in the files of the database after its deletion. */
export async function removeTraces(db: Sql): Promise<void> {
  for (const key of [...keys.keys()]) if (!ofDevice.includes(key)) keys.delete(key);
  await loadStored();
  for (const { name, folder } of await dataFolder.list()) if (folder) await dataFolder.remove(name).catch(console.warn);
  await documentsFolder.remove('Veprado').catch(beginOwnDocuments); // new documents can get the same numbers, and would have its files
  if (!getOsType()) for (const folder of [documentsFolder, downloadFolder]) await folder.clear(); // in a browser they are not the user's own folders
  for (const cleaning of [sql`VACUUM`, sql`PRAGMA wal_checkpoint(TRUNCATE)`]) await db.run(cleaning).catch(console.warn); // a device may be too full for it
  for (const remove of [unregisterPush, deleteCookies]) await remove().catch(console.warn); // with its cookies the reception page would know the former user
}
