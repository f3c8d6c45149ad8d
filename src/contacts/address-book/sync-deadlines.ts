import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { ask, idOrd_openConfirm } from '#ui/dialogs.ts';
import { idSca_avviaSyncMirataScad } from '../deadlines/download.ts';
import { customersListed } from '../listed.ts';

/** Fetches the deadlines of all customers in the list of the address book, if the user still wants that when he knows how many they are. */
export async function syncListedDeadlines(db: Sql): Promise<void> {
  const customers = [...new Set(await customersListed(db))]; // a visit round may name one twice
  if (customers.length === 0) {
    await ask('', text('mob.G_NessunSogSelezionato'));
    return;
  }
  const question = `${text('mob.G_SogSelezionati')} : ${customers.length} <br>${text('mob.G_SyncScadDiSog')}`;
  if (await idOrd_openConfirm(text('mob.G_Attenzione'), question)) await idSca_avviaSyncMirataScad(db, customers);
}
