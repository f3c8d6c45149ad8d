import { Failure } from '#base/failure.ts';
import { toldEnough, versionNotice } from '#core/newer-app.ts';
import type { Sql } from '#database/database.ts';
import { newest, upgrade } from '#database/upgrade.ts';
import { moveOlderFiles } from '#device/older-app.ts';
import { ask } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';

/** The version of a new database. Before that there is none. */
const FIRST = 100;

/** Brings the database to the version of this app. Returns whether there was anything to do. */
export async function update(db: Sql, version: number): Promise<boolean> {
  if (version > newest) {
    throw new Failure(`E' stata scaricata la versione : ${newest} sulla ${version} precedente.\n`
      + `Per non perdere i dati e' necessario reinstallare una versione uguale o successiva alla ${version}`);
  }
  await moveOlderFiles(); // the upgrade reads them; an older app can have the database version of this one
  if (version === newest) return false;
  versionNotice.value = ''; // the user will be told of the next newer version
  toldEnough.value = '';
  if (version > FIRST) await ask('', `Start Updating from ${version} to ${newest}`);
  await masked('Updating...', () => upgrade(db));
  return true;
}
