// People of the address book as the server sends them, and the rows that they become.
import { among, asCode, asFlag, asId, asNumber, asText, listOf, needed, recordOf, unlessZero, type Fields, type Odd, type Read } from '#base/reading.ts';
import type { NewRow } from '#database/insert.ts';
import type { Kind } from './person.ts';

/** The members of everybody, whatever the call. */
const members = {
  /** The names of a company, or first name and surname. */
  fn: asText,
  ln: asText,
  /** The customer or prospect that a contact person works for. */
  mis: asId,
  mi: asNumber,
  cods: asCode,
  /** C customer, F supplier. */
  tps: asCode,
  ctps: asCode,
  /** The discount category of a customer. */
  ctsc: asCode,
  attsn: asFlag,
  op: asText,
  opd: asText,
  cp: asText,
  fp: asText,
  em: asText,
  ind: asText,
  cap: asCode,
  ci: asText,
  pr: asCode,
  na: asCode,
  iva: asCode,
  cod_fisc: asCode,
  iban: asCode,
  dban: asText,
  /** The VAT code of spare parts in the cases of a customer. The server sends it only when it is asked for it, otherwise nothing or 0. */
  id_iva_pra_man: unlessZero,
  tit: asText,
  mn: asText,
  ma: asText,
  note: asText,
  wl_mrv: asNumber,
  /** The mail addresses of a customer. */
  lstem: listOf(recordOf({ email: needed(asText), nota: asText, prog: asNumber, codtp: asCode, destp: asText }), 'email', 'codtp'),
  /** The customer whose price lists a prospect uses. */
  idsrd: asId,
};

/** Reads people with the members that a call alone sends. A customer or supplier is known by its `ids`, everyone else by `idc`. */
export function personWith<Own extends Fields>(own: Own) {
  const kind = recordOf({ ti: needed(among('S', 'P', 'C', 'U')) });
  const subject = recordOf({ ...members, ...own, ti: needed(among('S')), ids: needed(asId), idc: asNumber });
  const other = recordOf({ ...members, ...own, ti: needed(among('P', 'C', 'U')), ids: asId, idc: needed(unlessZero) });
  return (sent: unknown, odd: Odd) => {
    const who = kind(sent, odd);
    return who && (who.ti === 'S' ? subject : other)(sent, odd);
  };
}

const priceLists = listOf(recordOf({ prg: asNumber, idl: needed(asId) }), 'idl');
/** The price lists of a customer or prospect, in the order in which they are searched for a price. Where none are named, there are none. */
export const priceListsOf: typeof priceLists = (sent, odd) => priceLists(sent, odd) ?? [];

export const personRecord = personWith({ lis: priceListsOf });
export type PersonRecord = Read<typeof personRecord>;

/** The name by which a person is sorted and searched: "ROSSI MARIO", "ACME SRL". */
export function idRubr_calcolaRagSocRic(first: string | null, second: string | null, kind: Kind): string {
  const names = [first, second].map((name) => name?.trim() ?? '').map((name) => (name === '--' ? '' : name));
  return (kind === 'C' || kind === 'U' ? names.reverse() : names).join(' ').trim().toUpperCase();
}

/** The row that a person becomes. */
export function rowOf(person: PersonRecord, company: number): NewRow<'anasog'> {
  const { ti: tipo, fn = '', ln = '' } = person;
  return {
    tipo, id_az_mrv: company, id_sogg: person.ids, id_qel: person.idc, manager_id_json: person.mi ?? 0, manager_id_json_sog: person.mis ?? '0',
    ...(tipo === 'S'
      ? {
        cod_sog: person.cods, tp_sog: person.tps, cod_tp_sog: person.ctps,
        ...(person.id_iva_pra_man !== undefined && { id_iva_pra_man: person.id_iva_pra_man }),
      }
      : { cod_sog: '', tp_sog: '', cod_tp_sog: '' }),
    rag_soc_1: fn, rag_soc_2: ln, rag_soc_ric: idRubr_calcolaRagSocRic(fn, ln, tipo),
    ctsc: person.ctsc, attivo_sn: tipo === 'S' || tipo === 'U' ? person.attsn : 'S',
    tel: person.op, tel2: person.opd, cell: person.cp, fax: person.fp, email: person.em,
    indirizzo: person.ind, cap: person.cap, localita: person.ci, provincia: person.pr, nazione: person.na,
    piva: person.iva, cod_fisc: person.cod_fisc, iban: person.iban, dban: person.dban,
    titolo: person.tit, mansione: person.mn, carica: person.ma, note: tipo === 'P' ? person.note : null, whenlog_mrv: person.wl_mrv ?? 0,
  };
}

/** The id that the server has given a person. */
export const keyOf = ({ ti, ids, idc }: Pick<PersonRecord, 'ti' | 'ids' | 'idc'>): string => String(ti === 'S' ? ids : idc);
