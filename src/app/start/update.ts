import { Failure } from '#base/failure.ts';
import { toldEnough, versionNotice } from '#core/newer-app.ts';
import type { Sql } from '#database/database.ts';
import { newest, upgrade } from '#database/upgrade.ts';
import { ask } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';

/** Upgrades a database of an older version to the version of this app. Returns whether it was older. */
export async function update(db: Sql, version: number): Promise<boolean> {
  if (version > newest) {
    throw new Failure(`E' stata scaricata la versione : ${newest} sulla ${version} precedente.\n`
      + `Per non perdere i dati e' necessario reinstallare una versione uguale o successiva alla ${version}`);
  }
  const isOld = version < newest;
  if (isOld) {
    versionNotice.value = ''; // the user will be told of the next newer version
    toldEnough.value = '';
    if (version > 100) await ask('', `Start Updating from ${version} to ${newest}`);
    await masked('Updating...', () => upgrade(db));
  }
  return isOld;
}
