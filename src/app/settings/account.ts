// Changes the login or the password in the settings.
import { Failure, worded } from '#base/failure.ts';
import { asFlag, asText, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { completeAddress, idLogin_eseguiLogin, logInAgain, requestLogin } from '#core/server/login.ts';
import { address } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Database, Sql } from '#database/database.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { Left } from '#ui/mask.ts';
import { changeAddress } from './other-server.ts';
import { isSamePlace } from './rules/same-server.ts';

/** Logs in again, perhaps at another address. Returns false if the user changes his mind; then everything is as before. */
export async function updateLogin(db: Database, typed: string, password: string): Promise<boolean> {
  if (!typed.trim() || !password) throw new Failure(text('mob.G_CampiMancantiAlert'));
  const [url, user, before] = [completeAddress(typed), await idExt_getValoreCfgPropByCodice(db, 'user'), completeAddress(address.value)];
  if (!isSamePlace(url, before)) return changeAddress(db, await requestLogin(url, user, password));
  if (url !== before && !await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_UrlCambiatoAlert'))) return false;
  await idLogin_eseguiLogin(db, url, user, password);
  return true;
}

export interface PasswordChange { readonly oldPwd: string; readonly newPwd: string; readonly confPwd: string }

/** Changes the password on the server and logs in with the new one. */
export async function changePassword(db: Sql, change: PasswordChange): Promise<void> {
  if (!change.oldPwd || !change.newPwd || !change.confPwd) throw new Failure(`${text('mob.G_Attenzione')} ${text('mob.G_RequiredFields')}`);
  if (change.newPwd !== change.confPwd) throw new Failure(text('mob.G_PasswordsDiffer'));
  const question = { aziende: String(getIdDitta()), login: await idExt_getValoreCfgPropByCodice(db, 'user'), ...change };
  const { infoPwd, msg } = await callServer(db, 'res/mobile/UtilityApp/changePwd', question, 'res', recordOf({ infoPwd: asFlag, msg: asText }))
    .catch(worded((reason) => `${text('mob.G_InvioFallito')} (${reason})`));
  if (infoPwd !== 'S') throw new Failure(msg || text('mob.G_ErroreSconosciuto'));
  await logInAgain(db, change.newPwd).catch((error: Error) => { // the app asks for it when the server wants a new login
    if (!(error instanceof Left)) throw new Failure(`${text('mob.G_PasswordCambiata')}<br>${error.message}`, { cause: error });
  });
}
