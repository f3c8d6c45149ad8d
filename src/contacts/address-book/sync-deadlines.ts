import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { ask, idOrd_openConfirm } from '#ui/dialogs.ts';
import { idSca_avviaSyncMirataScad } from '../deadlines/download.ts';
import { customersListed } from '../listed.ts';

/** Downloads the deadlines of all listed customers, after telling the user how many there are. */
export async function syncListedDeadlines(db: Sql): Promise<void> {
  const customers = [...new Set(await customersListed(db))]; // a visit round may name a customer twice
  if (customers.length === 0) {
    await ask('', text('mob.G_NessunSogSelezionato'));
    return;
  }
  const question = `${text('mob.G_SogSelezionati')} : ${customers.length} <br>${text('mob.G_SyncScadDiSog')}`;
  if (await idOrd_openConfirm(text('mob.G_Attenzione'), question)) await idSca_avviaSyncMirataScad(db, customers);
}
