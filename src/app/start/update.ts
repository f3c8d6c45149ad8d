import { Failure } from '#base/failure.ts';
import { toldEnough, versionNotice } from '#core/newer-app.ts';
import { adoptDatabase } from '#database/connect.ts';
import type { Sql } from '#database/database.ts';
import { newest, upgrade, versionOf } from '#database/upgrade.ts';
import { moveOlderFiles, olderDatabase, type OlderDatabase } from '#device/older-app.ts';
import { ask } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';

/** Brings the database to the version of this app. The first start on a phone takes over that of the older app. Returns whether there was anything to do. */
export async function update(db: Sql, begun: number): Promise<boolean> {
  const older = begun < newest ? await olderDatabase() : undefined;
  const version = older && begun < FIRST ? await masked('Updating...', () => takeOver(db, older)) : begun;
  if (version > newest) {
    throw new Failure(`E' stata scaricata la versione : ${newest} sulla ${version} precedente.\n`
      + `Per non perdere i dati e' necessario reinstallare una versione uguale o successiva alla ${version}`);
  }
  if (version === newest && !older) return false;
  versionNotice.value = ''; // the user will be told of the next newer version
  toldEnough.value = '';
  if (version > FIRST && version < newest) await ask('', `Start Updating from ${version} to ${newest}`);
  await masked('Updating...', () => upgrade(db));
  await older?.setAside(); // not earlier: after an interruption the next start goes on
  return true;
}

/** The version of a new database. Before that there is none. */
const FIRST = 100;

/** Takes over the files of the older app and a copy of its database, whose version it returns. If this fails, nothing is lost, and the next start tries again. */
async function takeOver(db: Sql, older: OlderDatabase): Promise<number> {
  await moveOlderFiles();
  await adoptDatabase(await older.logs(), older.pieces());
  return versionOf(db);
}
