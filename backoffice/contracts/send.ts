// Takes contracts and their numbers, and refuses what a back office would refuse.
import { perDevice, Refusal, type Caller, type Calls } from '../call.ts';
import { person } from '../contacts/people.ts';

interface Counted { aziende: string; codnum: string; esestag: string; numero: number }

const numbers = perDevice(() => new Map<string, number>());

/** The highest numbers that a device has reported, as the company's record lists them. */
export const reportedNumbers = (uuid: string): object[] => [...numbers(uuid)].map(([key, val]) => {
  const [, cod, ies] = key.split('/');
  return { cod, ies, val };
});

function countNumber({ aziende, codnum, esestag, numero }: Counted, { uuid }: Caller): object {
  const key = [aziende, codnum, esestag].join('/');
  numbers(uuid).set(key, Math.max(numero, numbers(uuid).get(key) ?? 0));
  return []; // it tells nothing
}

interface Parameter { codice: string; valore_c?: string; valore_n?: number }
interface Sent {
  prm_testa: Parameter[];
  id_soggetto: string;
  riferimenti_sog: { id_soggetto_fat: string };
  righi_doc: { imp_unitario: number; prm_sconti: [{ p_sconto: number }] }[];
}

const filed = perDevice(() => new Map<string, Sent>());

/** The contracts that a device has sent, by the ids that they got. One that is sent twice is filed twice. */
export const filedContracts = filed;

/** The discounts for the site and the payment are not in the rows. Together they are never larger. */
const LEAST = 0.9;

function faultIn({ prm_testa, righi_doc, id_soggetto, riferimenti_sog }: Sent, who: Caller): string | undefined {
  const amounts = prm_testa.filter(({ codice }) => codice === 'dts_imp_scadenza').map(({ valore_n = 0 }) => valore_n);
  const traded = prm_testa.flatMap(({ valore_c }, i) => (valore_c === 'CTR' ? [prm_testa[i + 2]!.valore_n ?? 0] : []));
  const total = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0);
  const sale = total(righi_doc.map(({ imp_unitario, prm_sconti: [{ p_sconto }] }) => Math.round(imp_unitario * (100 - p_sconto)) / 100)); // each row in cents
  if (!prm_testa.some(({ codice, valore_c }) => codice === 'ALLENOME' && /^file:\/\/.+\.pdf$/.test(valore_c ?? ''))) return 'Nessun documento allegato';
  if (righi_doc.length === 0) return 'Nessun articolo';
  if ([id_soggetto, riferimenti_sog.id_soggetto_fat].some((id) => !person(who, 'S', id))) return 'Soggetto non presente in anagrafica';
  const isPaid = total(amounts) <= sale + 0.005 && total(amounts) >= sale * LEAST;
  return isPaid || total(traded) >= sale * LEAST || amounts.length === traded.length ? undefined : `Rate per ${total(amounts).toFixed(2)} invece di ${sale.toFixed(2)}`;
}

function file({ contrHlv: { usr, pass, a_data: [{ js_data }] } }: { contrHlv: { usr: string; pass: string; a_data: [{ js_data: string }] } }, who: Caller): object {
  if (usr !== 'demo' || pass !== 'demo') throw new Refusal('Utente non autorizzato');
  const sent = JSON.parse(js_data) as Sent;
  const fault = faultIn(sent, who);
  if (fault) return { contrHlv: [{ errmsg: fault }] };
  const id_doc_erp = `E${77 + filed(who.uuid).size}`;
  filed(who.uuid).set(id_doc_erp, sent);
  return { contrHlv: [{ id_doc_erp, successmsg: 'Contratto registrato' }] };
}

export const contractCalls: Calls = {
  'res/mobile/RestMobile/putNumerContr': { root: 'numercontr', post: countNumber },
  'res/mobile/RestMobile/putContrHlv': { root: 'recontrhlv', post: file },
};
