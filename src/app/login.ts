import { worded } from '#base/failure.ts';
import { idL_richiediAbilitazione } from '#core/server/device-number.ts';
import { forgetLogin, idLogin_eseguiLogin } from '#core/server/login.ts';
import { askForPasswordWith } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { isAwaited, leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { idA_aggiornaListaDitta } from './companies.ts';

/** Logs in and downloads the user's companies. */
export async function login(db: Sql, url: string, user: string, password: string): Promise<void> {
  await idLogin_eseguiLogin(db, url.trim(), user.trim(), password);
  await completeLogin(db);
}

/** Downloads the companies of a user who has just logged in. If there are none, the user is logged out again. */
export async function completeLogin(db: Sql): Promise<void> {
  try {
    await db.run(sql`DELETE FROM aziende`).catch(worded((reason) => `Error processing (LOGIN-3): ${reason}`));
    await leavable(() => idL_richiediAbilitazione(db)); // it is still missing after the change to another server, and the first synchronisation asks for the numbers of this device
    await idA_aggiornaListaDitta(db);
  } catch (error) {
    await forgetLogin(db).catch(worded((reason) => `${(error as Error).message} (LOGIN-2 - ${reason})`));
    throw error;
  }
}

/** When the server has ended the login, the user can enter the password at once. A call that no user is waiting for fails instead. */
export const offerLogin = (): void => askForPasswordWith(async () => isAwaited() && await open('passwordAgain') === true);
