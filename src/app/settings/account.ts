// The user's login, as he changes it in the settings.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { completeAddress, idLogin_eseguiLogin } from '#core/server/login.ts';
import { address } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';

/** Logs in anew, at another address if the user is sure of it. Answers whether he was. */
export async function updateLogin(db: Sql, typed: string, user: string, password: string): Promise<boolean> {
  const url = typed.trim();
  if (!url || !password) throw new Failure(text('mob.G_CampiMancantiAlert'));
  const isSure = completeAddress(url) === address.value || await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_UrlCambiatoAlert'));
  if (isSure) await idLogin_eseguiLogin(db, url, user, password);
  return isSure;
}

export interface PasswordChange { readonly oldPwd: string; readonly newPwd: string; readonly confPwd: string }

/** Changes the password on the server and logs in with the new one. */
export async function changePassword(db: Sql, user: string, change: PasswordChange): Promise<void> {
  if (!change.oldPwd || !change.newPwd || !change.confPwd) throw new Failure(`${text('mob.G_Attenzione')} ${text('mob.G_RequiredFields')}`);
  if (change.newPwd !== change.confPwd) throw new Failure(text('mob.G_PasswordsDiffer'));
  const question = { aziende: String(getIdDitta()), login: user, ...change };
  const { infoPwd, msg } = await callServer<{ infoPwd: string; msg: string }>(db, 'res/mobile/UtilityApp/changePwd', question, 'res')
    .catch(worded((reason) => `${text('mob.G_InvioFallito')} (${reason})`));
  if (infoPwd !== 'S') throw new Failure(msg || text('mob.G_ErroreSconosciuto'));
  await idLogin_eseguiLogin(db, address.value, user, change.newPwd)
    .catch(worded((reason) => `${text('mob.G_PasswordChangeFailed')} (1): <br>${reason}`));
}
