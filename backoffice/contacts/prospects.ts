// The calls that receive prospects from the app, and the search for customers and prospects.
import { perDevice, type Calls, type Who } from '../call.ts';
import { asksFor, heeding } from '../words.ts';
import { change, changeOf, contactsOf, idsOf, person } from './people.ts';

/** A row of the app's address book, with the customer whose terms the prospect has. */
interface Sent { id_qel: number; piva?: string | null; provincia?: string | null; idsogrif?: string | number; prospInSogg?: 'S'; [column: string]: unknown }

/** The columns of the app, with the names of the server's members. */
const members = {
  rag_soc_1: 'fn', rag_soc_2: 'ln', indirizzo: 'ind', cap: 'cap', localita: 'ci', provincia: 'pr', nazione: 'na', piva: 'iva', cod_fisc: 'cod_fisc',
  tel: 'op', tel2: 'opd', cell: 'cp', fax: 'fp', email: 'em', iban: 'iban', note: 'note', idsogrif: 'idsrd',
};

/** The ids that new prospects got here, by their negative ids on the device. A prospect that is sent again is recognised by them. */
const known = perDevice(() => new Map<number, string>());

/** The id of a prospect on the server. The device may still use the negative one. */
export const idHere = (uuid: string, id: string): string => known(uuid).get(Number(id)) ?? id;

interface Payload { sogg: [Sent] }

function register({ sogg: [sent] }: Payload, who: Who): object {
  const ids = known(who.uuid);
  const id = sent.id_qel < 0 ? ids.get(sent.id_qel) ?? String(900 + ids.size) : String(sent.id_qel);
  ids.set(sent.id_qel, id);
  const fields = Object.fromEntries(Object.entries(members).map(([column, member]) => [member, sent[column] ?? '']));
  const customer = changeOf(who, 'P', id)?.customer ?? customerWith(who, sent.piva) ?? (sent.prospInSogg && !asksFor('#still-prospect', sent.note) && String(Number(id) + 50_000_000));
  if (!customer) {
    change(who, 'P', id, { fields: { ...fields, idc: id } });
    return { idmrv: id };
  }
  for (const { idc } of contactsOf(who, 'P', id)) change(who, 'C', String(idc), { fields: { mi: 0, mis: customer } });
  change(who, 'P', id, { gone: true, customer });
  const listed = person(who, 'S', customer);
  const cods = listed?.cods ?? `C${customer}`;
  const own = { pr: sent.provincia?.slice(2), lis: person(who, 'S', `${sent.idsogrif}`)?.lis }; // the province of a prospect begins with its country
  if (!listed) change(who, 'S', customer, { fields: { ...fields, ...own, ids: customer, idc: 0, cods, tps: 'C', ctps: 'C', attsn: 'S' } });
  return { idsogg: customer, codsogg: cods };
}

/** The customer with a VAT number. The number contains the customer's id. */
function customerWith(who: Who, piva?: string | null): string | undefined {
  if (!piva) return undefined;
  const id = String(Number(piva.slice(0, 10)));
  return person(who, 'S', id)?.iva === piva ? id : undefined;
}

interface Search { tipo: 'S' | 'P'; pagina: number; dim_pag: number; ricerca?: string }

function search({ tipo, pagina, dim_pag, ricerca = '' }: Search, who: Who): object {
  const found = [...idsOf(who, tipo).keys()].map((id) => ({ id_ele: id, ...person(who, tipo, id) }) as Record<string, string>)
    .filter(({ cods, fn, ln }) => `${cods} ${fn} ${ln}`.toUpperCase().includes(ricerca.toUpperCase()))
    .slice(pagina * dim_pag, (pagina + 1) * dim_pag);
  return {
    risultato: found.map(({ id_ele, cods, fn, ln, tps, ind, cap, ci, pr, na }) => ({
      id_ele, cod_ele: cods, rag_soc_1: fn, rag_soc_2: ln, tp_ele: tps ?? 'P', indirizzo: ind, cap_zipcode: cap, localita: ci, prov: pr, nazione: na,
    })),
  };
}

export const prospects: Calls = {
  'res/mobile/RestMobile/putSogg': {
    root: 'redoc', post: (payload: Payload, who) => heeding(who, payload.sogg[0].note, `prospect ${payload.sogg[0].id_qel}`, () => register(payload, who)),
  },
  'res/mobile/AttivitaApp/getAnagrafica': { root: 'anag', post: search },
};
