// Deletes files together with the rows that name them. It can't be undone, so it waits for the commit, and until then the database remembers them.
import { dataFolder, documentsFolder } from '#device/files.ts';
import type { Sql } from './database.ts';
import { oneOf, sql } from './sql.ts';

const folders = { data: dataFolder, documents: documentsFolder };

/** A file, or a folder with all its files: "documents/Veprado/DOC_ORD_5". */
export type StoredFile = `${keyof typeof folders}/${string}`;

/** Deletes files once everything is committed. If the app is killed in the meantime, the next start does the rest. */
export async function deleteFiles(db: Sql, files: readonly StoredFile[]): Promise<void> {
  if (files.length === 0) return;
  await db.runMany(`INSERT INTO cfg_prop (codice, valore, ambiente) VALUES ('FILES', ?, 'A')`, files.map((file) => [file]));
  await db.afterCommit((db) => remove(db, files));
}

/** Deletes the files that a killed app has left. */
export async function deleteLeftFiles(db: Sql): Promise<void> {
  const left = await db.select<{ valore: StoredFile }>(sql`SELECT valore FROM cfg_prop WHERE codice = 'FILES'`);
  if (left.length > 0) await remove(db, left.map(({ valore }) => valore));
}

/** A file that can't be deleted stays, without stopping the others. Nobody tries again, because its name may be used again. */
async function remove(db: Sql, files: readonly StoredFile[]): Promise<void> {
  for (const file of files) {
    const [folder, ...path] = file.split('/') as [keyof typeof folders, ...string[]];
    await folders[folder].remove(path.join('/')).catch(console.error);
  }
  await db.run(sql`DELETE FROM cfg_prop WHERE codice = 'FILES' AND valore IN ${oneOf(files)}`);
}
