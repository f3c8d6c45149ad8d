// Login, companies, texts, and what belongs to the device.
import { Refusal, type Call } from './call.ts';
import { companies, Random } from './company.ts';
import { changePassword, digest, isPassword, newTokens, readToken } from './login.ts';

interface Device { uuid: string }

const deviceNumber = (uuid: string): string => String(100 + new Random('device', uuid).below(900));

function logIn(uuid: string, user: string, password: string) {
  if (!isPassword(uuid, user, password)) throw new Refusal('Utente o password errati');
  return { num: deviceNumber(uuid), nomeUte: 'Anna', cognomeUte: 'Rossi' };
}

const customised: Record<string, string> = { IT: 'Sì', EN: 'Yes', FR: 'Oui', DE: 'Ja' };

export const core: Record<string, Call> = {
  'res/mobile/RestMobile/loginApp': {
    root: 'res', open: true,
    post: ({ uuid, user, pwd }: Device & { user: string; pwd: string }) => ({ ...logIn(uuid, user, pwd), ...newTokens(uuid, 'login') }),
  },
  'res/mobile/RestMobile/getAccessoUtenteAPP': {
    root: 'res', open: true,
    post: ({ uuid, mytoken }: Device & { mytoken: string }) => logIn(uuid, ...(mytoken.split('|||') as [string, string])),
  },
  'res/mobile/JWTokenWs/getNewAccessAndRefreshToken': {
    root: '', open: true,
    post(_, { token }) {
      const known = readToken(token, 'refresh');
      if (!known) throw new Refusal('INVALID_REFRESH_TOKEN');
      return newTokens(known.uuid, 'renewal');
    },
  },
  IsAbilitatoNavigazione: {
    root: 'isabilitato',
    get: ({ uuid }: Device) => [{ abilitato: 'S', msg: '', num: deviceNumber(uuid) }],
  },
  'res/mobile/RestMobile/getDitteUtente': { root: 'aziende', get: () => companies },
  'res/mobile/UtilityApp/getLangPers': {
    root: '',
    post: ({ id_lingua }: { id_lingua: string }) => ({ langpers: { glos: { 'mob.G_Yes': customised[id_lingua] } } }),
  },
  'res/mobile/RestMobile/getRegId': { root: 'resregid', post: () => ({ risultato: 'OK' }) },
  'res/mobile/RestMobile/isOkayUte': { root: 'rgute', get: () => [{ conute: 'S' }] },
  'res/mobile/UtilityApp/changePwd': {
    root: 'res',
    post({ uuid, login, oldPwd, newPwd }: Device & { login: string; oldPwd: string; newPwd: string }) {
      if (!isPassword(uuid, login, digest(oldPwd))) return { msg: 'La vecchia password non è corretta' };
      changePassword(uuid, newPwd);
      return { infoPwd: 'S' };
    },
  },
};
