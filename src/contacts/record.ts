// People of the address book as the server sends them, and how they are stored.
import { among, asCode, asFlag, asId, asNumber, asText, listOf, needed, recordOf, unlessZero, type Fields, type Odd, type Read } from '#base/reading.ts';
import { unsent } from '#core/company/unsent.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { insert, type NewRow } from '#database/insert.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { unsentCorrections } from './correct.ts';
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
  /** The VAT code of spare parts in the cases of a customer. The server sends it only when it is asked for it. */
  id_iva_pra_man: asNumber,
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

/** The column with the server's id of a kind of people. */
export const idColumn = (kind: Kind): Query => (kind === 'S' ? sql`id_sogg` : sql`id_qel`);

/** The id that the server has given a person. */
export const keyOf = ({ ti, ids, idc }: Pick<PersonRecord, 'ti' | 'ids' | 'idc'>): string => String(ti === 'S' ? ids : idc);

/** What is stored of a person: unsent changes, data that the server has to send, perhaps again, or all that it has sent. */
export type Stored = 'unsent' | 'incomplete' | 'complete';

/** The stored people of one kind that the server knows, by id. */
export async function knownPeople(db: Sql, company: number, kind: Kind): Promise<Map<string, Stored>> {
  const people = await db.select<{ id: string; stored: Stored }>(sql`
    SELECT CAST(${idColumn(kind)} AS TEXT) AS id, iif(${unsent.anasog.is}, 'unsent', iif(whenlog_mrv IS NULL, 'incomplete', 'complete')) AS stored FROM anasog
    WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${idColumn(kind)} IS NOT NULL AND ifnull(id_qel, 0) >= 0`);
  return new Map(people.map(({ id, stored }) => [id, stored]));
}

/** Stores people of one kind, and replaces those that are there. A person with unsent changes stays as it is. */
export async function storePeople(db: Sql, records: readonly PersonRecord[], company: number): Promise<void> {
  const [first] = records;
  if (!first) return;
  const sent = new Map(records.map((record) => [keyOf(record), record]));
  const key = idColumn(first.ti);
  await db.transaction(async (db) => {
    const known = await db.select<Pick<AnasogRow, 'id' | 'email2' | 'id_iva_pra_man'> & { key: string; isUnsent: 0 | 1 | null }>(sql`
      SELECT id, email2, id_iva_pra_man, CAST(${key} AS TEXT) AS key, ${unsent.anasog.is} AS isUnsent FROM anasog
      WHERE tipo = ${first.ti} AND id_az_mrv = ${company} AND ${key} IN ${oneOf([...sent.keys()])} ORDER BY id DESC`);
    for (const { key, isUnsent } of known) if (isUnsent) sent.delete(key);
    // the row keeps its id, so that screens find the person again, and what the server doesn't send back or wasn't asked for
    const kept = new Map(known.map(({ key, id, email2, id_iva_pra_man }) => [key, { id, email2, id_iva_pra_man }]));
    const corrections = first.ti === 'S' ? await unsentCorrections(db, company, [...sent.keys()]) : undefined;
    await db.run(sql`DELETE FROM anasog WHERE id IN ${oneOf(known.filter(({ key }) => sent.has(key)).map(({ id }) => id))}`);
    await insert(db, 'anasog', [...sent].map(([key, record]) => ({ ...kept.get(key), ...rowOf(record, company), ...corrections?.get(key) })));
    if (first.ti === 'S') await noteNewcomers(db, company, [...sent.keys()].filter((key) => !kept.has(key)));
    await storeMails(db, [...sent.values()].filter(({ ti }) => ti === 'S'), company);
    await storePriceLists(db, [...sent.values()], company);
  });
}

/** Notes that the deadlines of new customers were never downloaded: the company's last download did not include them. */
export async function noteNewcomers(db: Sql, company: number, customers: readonly string[]): Promise<void> {
  if (!getJsonLastSyncroDate()[`${company}|_SURF`]) return;
  await insert(db, 'object_sincro', customers.map((id_object) => ({ area: '_SURF', tp_object: 'SOG_S', id_object, id_ditta: company, whenlog: null })), 'OR REPLACE');
}

async function storeMails(db: Sql, customers: readonly PersonRecord[], company: number): Promise<void> {
  if (customers.length === 0) return;
  await db.run(sql`DELETE FROM indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND id_sogg IN ${oneOf(customers.map(keyOf))}`);
  await insert(db, 'indirizzi_mail_rubr', customers.flatMap(({ ids, idc, lstem = [] }) =>
    lstem.map(({ email, nota, prog, codtp, destp }) => ({
      id_sogg: ids, id_qel: idc, id_az_mrv: company, email, nota, progressivo: prog, cod_tipo_indirizzo: codtp, des_tipo_indirizzo: destp,
    }))));
}

/** Stores which price lists customers have. Without `lis` they stay. A prospect names those of its customer; when it names none, they stay, too. */
export async function storePriceLists(db: Sql, records: readonly Pick<PersonRecord, 'ti' | 'ids' | 'idsrd' | 'lis'>[], company: number): Promise<void> {
  const lists = new Map(records.filter(({ ti, lis }) => (ti === 'S' ? lis : ti === 'P' && lis?.length))
    .map(({ ti, ids, idsrd, lis = [] }) => [(ti === 'S' ? ids : idsrd) ?? '', lis]));
  if (lists.size === 0) return;
  await db.run(sql`DELETE FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto IN ${oneOf([...lists.keys()])}`);
  await insert(db, 'sog_listini', [...lists].flatMap(([id_soggetto, lis]) =>
    lis.map(({ prg, idl }) => ({ id_soggetto, id_az_mrv: company, progressivo: prg, id_listino: idl }))));
}
