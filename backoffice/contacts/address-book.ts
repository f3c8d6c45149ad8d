// The calls for the address book: the people that the user may see, their data, and their terms.
import { Refusal, type Caller, type Calls, type Who } from '../call.ts';
import { changeOf, contactsOf, idsOf, person, type Kind } from './people.ts';
import { idHere } from './prospects.ts';
import { hasContent, termsOf } from './terms.ts';

export const priceLists = [
  ['Listino base'], ['Listino rivenditori'], ['Listino installatori', 'S'], ['Listino grandi clienti'], ['Promozioni', 'S'], ['Listino export', 'N', 'USD'],
  ['Listino a litri e rotoli', 'N', '', 'S'], // per second unit
].map(([des, fl_scon = 'N', div = '', tpum = '1'], i) => ({ idl: String(i + 1), cod: `L${i + 1}`, des, tp: 'V', iva: 'N', fl_scon, div, tpum }));

/** The customers whose terms new prospects of a company take over, the usual one first. */
export const referencesOf = (company: number): string[] => (company === 1 ? ['104', '110'] : ['104']);

/** Such a customer with its terms and price lists. */
export function reference(who: Who, ids: string): object {
  const { cods, fn, lis = [] } = person(who, 'S', ids) ?? {};
  return {
    ids, infocom: { ...termsOf(who, 'S', ids).idsgg, codsog: cods, rs1sog: fn },
    listini: (lis as { prg: number; idl: string }[]).map(({ prg, idl }) => ({ prog: prg, idl, dati: priceLists.find((list) => list.idl === idl) })),
  };
}

const list = (ids: string): string[] => ids.split(',').map((id) => id.replaceAll("'", '').trim()).filter(Boolean);

/** Whether somebody has left the address book: a customer, or a person who works for it. */
const hasLeft = (who: Caller, kind: Kind, id: string): boolean =>
  who.isOn('fewer') && String({ S: id, C: person(who, 'C', id)?.mis, P: '', U: '' }[kind]).endsWith('5');

/** The ids of one kind of people. The value is true for those that have changed. */
const visible = (who: Caller, kind: Kind): string =>
  JSON.stringify(Object.fromEntries([...idsOf(who, kind)].filter(([id]) => !hasLeft(who, kind, id))
    .map(([id, time]) => [id, who.since === 0 || time > who.since])));

/** A person with its contact persons and price lists. */
function whole(who: Who, kind: 'S' | 'P', named: string): object[] {
  const id = kind === 'P' ? idHere(who.uuid, named) : named;
  const found = person(who, kind, id);
  if (!found) return [];
  const own = (found.lis as { idl: string }[] | undefined ?? []).map(({ idl }) => idl);
  return [{ ...found, contatti: contactsOf(who, kind, id), listini: priceLists.filter(({ idl }) => own.includes(idl)) }];
}

interface Block { aziende: string; prop?: 'S' | 'N'; tipo?: Kind | 'L'; blocco?: string; puntuale?: 'S'; chk_prosp?: 'S'; get_iva_pra_man?: 'S' | 'N' }

function syncRubrica({ aziende, prop, tipo, blocco = '', puntuale, chk_prosp, get_iva_pra_man }: Block, who: Caller): object {
  if (prop === 'S') return { sog: visible(who, 'S'), pro: visible(who, 'P'), ute: visible(who, 'U'), con: visible(who, 'C') };
  if (puntuale && !(aziende.includes('|') && get_iva_pra_man)) throw new Refusal('Richiesta incompleta');
  const ids = list(blocco);
  if (chk_prosp) return { dati: ids.flatMap((p) => { const s = changeOf(who, 'P', p)?.customer; return s ? [{ p, s }] : []; }) };
  if (tipo === 'L') return { dati: JSON.stringify(priceLists.filter(({ idl }) => ids.includes(idl))) };
  const found = ids.flatMap((id) => (puntuale ? whole(who, tipo as 'S' | 'P', id) : person(who, tipo!, id) ?? []));
  return { dati: JSON.stringify(get_iva_pra_man === 'S' ? found : found.map((one) => ({ ...(one as object), id_iva_pra_man: 0 }))) };
}

interface TermsOf { sogadd: string; skipEmpty?: 'S' }

function addInfo({ sogadd, skipEmpty }: TermsOf, who: Who): object[] {
  const found = sogadd.split('|').filter(Boolean).map((entry) => {
    const [id = '', kind] = entry.split('_');
    return termsOf(who, kind as 'S' | 'P', id);
  });
  return skipEmpty ? found.filter(hasContent) : found;
}

export const addressBook: Calls = {
  'res/mobile/RestMobile/syncRubrica': { root: 'anagvis', post: syncRubrica },
  'res/mobile/RestMobile/getAddInfoPost': { root: 'addinfo', post: (payload: TermsOf, who) => ({ fineInfo: addInfo(payload, who) }) },
  'res/mobile/RestMobile/getAddInfo': { root: 'addinfo', get: addInfo },
};
