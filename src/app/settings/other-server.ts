// Goes on at another address, where the user has just logged in. Until he has decided, nothing changes on the device.
import { text } from '#base/texts.ts';
import { idL_getDitte } from '#core/company/company.ts';
import { companiesFor } from '#core/configuration/download.ts';
import { useLogin, type Login } from '#core/server/login.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import type { AziendeRow } from '#database/rows.ts';
import { idOrd_openConfirm_3_option } from '#ui/dialogs.ts';
import { leavable } from '#ui/mask.ts';
import { isSureToErase, startAnew } from './erase.ts';
import { sameCompanies } from './rules/same-server.ts';

/**
 * Uses the login from now on if the server has only moved. On another server the same ids mean other customers: then all data is deleted, and the app starts again.
 * Returns false if the user changes his mind.
 */
export async function changeAddress(db: Database, login: Login): Promise<boolean> {
  const { records } = await leavable(() => companiesFor(login));
  const same = sameCompanies(await idL_getDitte(db), records);
  const server = same.length > 0 ? await whichServer(same, login) : 'other';
  if (server === 'same') await useLogin(db, login);
  if (server === 'other' && await isSureToErase(db, text('mob.G_Attenzione'), text('mob.G_OtherServer'))) await startAnew(db, login);
  return server === 'same';
}

/** Only the user can know whether the server has moved: a copy of it has the same companies, and usually knows the device, too. */
async function whichServer(companies: readonly AziendeRow[], { num }: Login): Promise<'same' | 'other' | undefined> {
  const doubt = num === deviceNumber.value ? [] : [text('mob.G_DeviceUnknown')];
  const question = [text('mob.G_SameServerAsk'), ...doubt, '', companies.map(({ descr }) => descr).join(', ')].join('<br>');
  const ways = [text('mob.G_SameServer'), text('mob.G_AnotherServer'), text('mob.G_Annulla')] as const;
  return ({ 1: 'same', 2: 'other', 3: undefined } as const)[await idOrd_openConfirm_3_option(text('mob.G_Attenzione'), question, ways)];
}
