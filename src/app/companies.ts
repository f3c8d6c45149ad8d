// What the server says about the user: his companies, and their texts.
import { Failure } from '#base/failure.ts';
import { companiesOnServer, idS_getDitteUtente, takeOver } from '#core/configuration/download.ts';
import { idL_ricaricaLingua } from '#core/configuration/language.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { syncLan } from '#database/flags.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';

/** Fetches the companies with their configuration, and the texts. From then on the user counts as logged in. */
export async function idA_aggiornaListaDitta(db: Sql): Promise<void> {
  if (!idDev_checkNetwork()) throw new Failure('No active connection detected, please verify.');
  await idS_getDitteUtente(db);
  await replaceSettings(db, { AUTH: 'S' });
  await loadTexts(db);
}

/** Fetches the companies after an update of the app, which may need more of them. Nobody waits long for a server that doesn't answer. */
export async function refreshCompanies(db: Sql): Promise<void> {
  const silence = new Promise<undefined>((resolve) => { setTimeout(resolve, 8000); });
  const records = await Promise.race([companiesOnServer(db), silence]);
  if (records) await takeOver(db, records);
}

/** Fetches the texts that the company customised. The app works without them, so a failure is only told. */
export async function loadTexts(db: Sql): Promise<void> {
  try {
    await idL_ricaricaLingua(db);
    syncLan.value = 'S';
  } catch (error) {
    console.warn(`ERRORE CARICAMENTO LINGUE : ${(error as Error).message}`);
    await idS_mostraMessaggio((error as Error).message, 10_000, 'center');
  }
}
