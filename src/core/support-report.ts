// A copy of the app's data for the support team, without credentials.
import { md5 } from 'js-md5';
import { Failure } from '#base/failure.ts';
import { keys } from '#base/keys.ts';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { cacheFolder, downloadFolder, type Folder } from '#device/files.ts';
import { zipUnzip_zippa } from '#device/zip.ts';
import { ask, askText } from '#ui/dialogs.ts';
import { secrets } from './setting-codes.ts';

const withheld: readonly string[] = [...secrets, 'KYGEO'];

/** The code that the support tells the user on the phone: the first two letters and the first two digits of a digest, "ce41". It changes every day. */
export function serviceCode(day: Date, secret = String(import.meta.env.VITE_SUPPORT_SECRET ?? '')): string {
  const digest = md5(`${day.toLocaleDateString('sv')}${secret}`); // 2026-12-24
  return `${digest.replace(/\d/g, '')}aa`.slice(0, 2) + `${digest.replace(/\D/g, '')}00`.slice(0, 2);
}

/** Asks for the service code and puts two archives into the download folder: one with the database, one with the other stored data. */
export async function idDev_inviaReportApp(db: Database): Promise<void> {
  const typed = await askText(text('mob.Cohv_ForzaOperazione'), text('mob.Cohv_InserisciCodiceSblocco'));
  if (!typed) return;
  if (typed.toLowerCase() !== serviceCode(new Date())) throw new Failure(text('mob.G_ErroreAlgoritmo')); // phones may begin the text with a capital letter
  const kept = Object.fromEntries([...keys].filter(([key]) => !withheld.includes(key)));
  try {
    const database = await copyOf(db).catch((error: Error) => { kept.NoDatabase = error.message; });
    if (database) await pack('anagrafica.db', 'anagrafica.db.zip', database);
    await pack('localstorage.json', 'localstorage.zip', JSON.stringify(kept));
  } catch (error) {
    throw new Failure(text('mob.G_ZipFallito'), { cause: error });
  }
  await ask('', text('mob.G_FileInDownload'));
}

/** Copies the database without its credentials. One that could not be upgraded may lack the table `codici`. */
async function copyOf(db: Database): Promise<Uint8Array<ArrayBuffer>> {
  const codes = await db.select(sql`SELECT name FROM sqlite_schema WHERE name = 'codici'`);
  return db.export([sql`DELETE FROM cfg_prop WHERE codice IN ${oneOf(withheld)}`, ...codes.map(() => sql`DELETE FROM codici`)]);
}

async function pack(name: string, archive: string, content: Parameters<Folder['write']>[1]): Promise<void> {
  const path = `tmp/${name}`;
  await cacheFolder.write(path, content);
  await zipUnzip_zippa({ folder: cacheFolder, path }, { folder: downloadFolder, path: archive })
    .finally(() => cacheFolder.remove(path));
}
