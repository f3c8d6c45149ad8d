// The login, the texts, the data of the device, and the part of the companies' records that every area needs.
import { Refusal, type Area, type Calls } from './call.ts';
import { changePassword, digest, isPassword, newTokens, readToken } from './login.ts';
import { nazioni, prov } from './places.ts';
import { Random } from './random.ts';

interface Device { uuid: string }

const deviceNumber = (uuid: string): string => String(100 + new Random('device', uuid).below(900));

function logIn(uuid: string, user: string, password: string) {
  if (!isPassword(uuid, user, password)) throw new Refusal('Utente o password errati');
  return { num: deviceNumber(uuid), nomeUte: 'Anna', cognomeUte: 'Rossi' };
}

const customised: Record<string, string> = { IT: 'Sì', EN: 'Yes', FR: 'Oui', DE: 'Ja' };

const calls: Calls = {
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

/** The members that are the same for both companies. */
const common = {
  ambiente: 'ERP', inst: '', lan: 'IT', errmsg: null, appver: '260', versionMrv: '37700', versione_svn: '29695',
  nomeUtente: 'Anna', cognomeUtente: 'Rossi', id_utente: '7',
  naz: { nazioni }, prov: { prov },
};

export const core: Area = {
  calls: [calls],
  companies: [{
    ...common, idaz: 1, codDittaErp: '001', decrizione: 'Demo Srl', azdef: 'S', modules: ['_DOCZ', '_GRAF'],
    naz_azi: 'IT', prov_azi: 'MI', ind_azi: 'Via dei Mestieri 12', loc_azi: 'Milano', cap_azi: '20121',
    tel_azi: '02 5550100', email_azi: 'info@demo.example', p_iva_azi: '01234567897',
  }, { ...common, idaz: 2, codDittaErp: '002', decrizione: 'Demo Servizi Srl', azdef: 'N', modules: ['_ACCO'] }, {
    ...common, idaz: 3, codDittaErp: 'HV3', decrizione: 'Demo Vacanze Srl', azdef: 'N',
  }],
};
