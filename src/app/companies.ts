// Downloads the user's companies and their texts.
import { Failure } from '#base/failure.ts';
import { companiesOnServer, takeOver } from '#core/configuration/download.ts';
import { refreshTexts } from '#core/configuration/language.ts';
import { within } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { syncLan } from '#database/flags.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';

/** Downloads the companies with their configuration. From then on the user counts as logged in, and goes on while their texts are downloaded. */
export async function idA_aggiornaListaDitta(db: Sql): Promise<void> {
  if (!idDev_checkNetwork()) throw new Failure('No active connection detected, please verify.');
  await takeOver(db, await leavable(() => companiesOnServer(db)));
  await replaceSettings(db, { AUTH: 'S' });
  void loadTexts(db);
}

/** Downloads the companies after an update of the app, which may need more data. It fails if the server doesn't answer within some seconds: the app can go on without. */
export async function refreshCompanies(db: Sql): Promise<void> {
  await takeOver(db, await within(8000, companiesOnServer(db)));
}

/** Downloads the texts that the company has customised. The app works without them, so the user only sees a message when this fails. */
export async function loadTexts(db: Sql): Promise<void> {
  try {
    await refreshTexts(db);
    syncLan.value = 'S';
  } catch (error) {
    console.warn(`ERRORE CARICAMENTO LINGUE : ${(error as Error).message}`);
    await idS_mostraMessaggio((error as Error).message, 10_000, 'center');
  }
}
