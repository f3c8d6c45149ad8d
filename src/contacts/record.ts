// People of the address book as the server sends them, and how they are stored.
import { lastOfEach } from '#base/last-of-each.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { Kind } from './person.ts';

/** The server leaves out what is empty. */
export interface PersonRecord {
  readonly ti: Kind;
  /** The id of a customer or supplier. Everyone else has `idc`. */
  readonly ids?: string | number;
  readonly idc?: string | number;
  readonly fn?: string;
  readonly ln?: string;
  /** The prospect or the customer that a contact person works for. */
  readonly mi?: string | number;
  readonly mis?: string;
  /** Further mail addresses of a customer. */
  readonly lstem?: readonly { readonly email?: string; readonly nota?: string; readonly prog?: number; readonly codtp?: string; readonly destp?: string }[];
  /** The price lists, in the order in which they are searched for a price. */
  readonly lis?: readonly { readonly prg: number; readonly idl: string | number }[];
  /** The customer whose price lists a prospect uses. */
  readonly idsrd?: string | number;
  readonly [member: string]: unknown;
}

/** The name by which a person is sorted and searched: "ROSSI MARIO", "ACME SRL". */
export function idRubr_calcolaRagSocRic(first: string | null, second: string | null, kind: Kind): string {
  const names = [first, second].map((name) => name?.trim() ?? '').map((name) => (name === '--' ? '' : name));
  return (kind === 'C' || kind === 'U' ? names.reverse() : names).join(' ').trim().toUpperCase();
}

type Stored = Omit<AnasogRow, 'id' | 'email2' | 'id_json' | 'ambiente' | 'whenlog' | 'modificato'>;

function rowOf(record: PersonRecord, company: number): Stored {
  const { ti: tipo, fn, ln } = record;
  const text = (member: string): string | null => record[member] as string || null;
  const number = (member: string): number | null => record[member] as number || null;
  const ofCustomer = (member: string): string | null => (tipo === 'S' ? text(member) : '');
  return {
    tipo, id_az_mrv: company, id_sogg: text('ids'), id_qel: record.idc as number ?? null,
    manager_id_json: number('mi') ?? 0, manager_id_json_sog: text('mis') ?? '0',
    rag_soc_1: fn ?? '', rag_soc_2: ln ?? '', rag_soc_ric: idRubr_calcolaRagSocRic(fn ?? '', ln ?? '', tipo),
    cod_sog: ofCustomer('cods'), tp_sog: ofCustomer('tps'), cod_tp_sog: ofCustomer('ctps'), ctsc: text('ctsc'),
    attivo_sn: tipo === 'S' || tipo === 'U' ? text('attsn') : 'S',
    tel: text('op'), tel2: text('opd'), cell: text('cp'), fax: text('fp'), email: text('em'),
    indirizzo: text('ind'), cap: text('cap'), localita: text('ci'), provincia: text('pr'), nazione: text('na'),
    piva: text('iva'), cod_fisc: text('cod_fisc'), iban: text('iban'), dban: text('dban'), id_iva_pra_man: tipo === 'S' ? number('id_iva_pra_man') : null,
    titolo: text('tit'), mansione: text('mn'), carica: text('ma'), note: tipo === 'P' ? text('note') : null,
    whenlog_mrv: number('wl_mrv') ?? 0,
  };
}

/** The column with the server's id of a kind of people. */
export const idColumn = (kind: Kind): Query => (kind === 'S' ? sql`id_sogg` : sql`id_qel`);
/** The id that the server has given a person. */
export const keyOf = ({ ti, ids, idc }: Pick<PersonRecord, 'ti' | 'ids' | 'idc'>): string => String(ti === 'S' ? ids : idc);

export const hasId = ({ ti, ids, idc }: Pick<PersonRecord, 'ti' | 'ids' | 'idc'>): boolean => Boolean(ti === 'S' ? ids : idc);

/** The names of the records that have no id. */
export const namesWithoutId = (records: readonly PersonRecord[]): string[] =>
  records.filter((record) => !hasId(record)).map(({ fn = '', ln = '', ti }) => idRubr_calcolaRagSocRic(fn, ln, ti));

/** The stored people of one kind that the server knows, by id. The value is 1 for those that were changed on the device. */
export async function knownPeople(db: Sql, company: number, kind: Kind): Promise<Map<string, number | null>> {
  const people = await db.select<{ id: string; modificato: number | null }>(sql`
    SELECT CAST(${idColumn(kind)} AS TEXT) AS id, modificato FROM anasog
    WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${idColumn(kind)} IS NOT NULL AND ifnull(id_qel, 0) >= 0`);
  return new Map(people.map(({ id, modificato }) => [id, modificato]));
}

/**
 * Stores people of one kind, and replaces those that are there. A person with unsent changes stays as it is.
 * A record without an id is left out, because it could not be found again. The names of these records are returned.
 */
export async function storePeople(db: Sql, records: readonly PersonRecord[], company: number): Promise<string[]> {
  const [first] = records;
  if (!first) return [];
  const sent = new Map(records.filter(hasId).map((record) => [keyOf(record), record]));
  const key = idColumn(first.ti);
  await db.transaction(async (db) => {
    const known = await db.select<Pick<AnasogRow, 'id' | 'email2' | 'modificato'> & { key: string }>(sql`
      SELECT id, email2, modificato, CAST(${key} AS TEXT) AS key FROM anasog
      WHERE tipo = ${first.ti} AND id_az_mrv = ${company} AND ${key} IN ${oneOf([...sent.keys()])} ORDER BY id DESC`);
    for (const { key, modificato } of known) if (modificato) sent.delete(key);
    // the row keeps its id, so that screens find the person again; the second mail address never comes back from the server
    const kept = new Map(known.map(({ key, id, email2 }) => [key, { id, email2 }]));
    await db.run(sql`DELETE FROM anasog WHERE id IN ${oneOf(known.filter(({ key }) => sent.has(key)).map(({ id }) => id))}`);
    await insert(db, 'anasog', [...sent].map(([key, record]) => ({ ...kept.get(key), ...rowOf(record, company) })));
    if (first.ti === 'S') await noteNewcomers(db, company, [...sent.keys()].filter((key) => !kept.has(key)));
    await storeMails(db, [...sent.values()].filter(({ ti }) => ti === 'S'), company);
    await storePriceLists(db, [...sent.values()], company);
  });
  return namesWithoutId(records);
}

/** Notes that the deadlines of new customers were never downloaded: the company's last download did not include them. */
async function noteNewcomers(db: Sql, company: number, customers: readonly string[]): Promise<void> {
  if (!getJsonLastSyncroDate()[`${company}|_SURF`]) return;
  await insert(db, 'object_sincro', customers.map((id_object) => ({ area: '_SURF', tp_object: 'SOG_S', id_object, id_ditta: company, whenlog: null })), 'OR REPLACE');
}

async function storeMails(db: Sql, customers: readonly PersonRecord[], company: number): Promise<void> {
  if (customers.length === 0) return;
  await db.run(sql`DELETE FROM indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND id_sogg IN ${oneOf(customers.map(keyOf))}`);
  await insert(db, 'indirizzi_mail_rubr', customers.flatMap(({ ids, idc, lstem }) =>
    lastOfEach(lstem ?? [], ({ email, codtp }) => `${email} ${codtp}`).map(({ email, nota, prog, codtp, destp }) => ({
      id_sogg: String(ids), id_qel: idc as number, id_az_mrv: company,
      email, nota, progressivo: prog, cod_tipo_indirizzo: codtp, des_tipo_indirizzo: destp,
    }))));
}

/** Stores which price lists customers have. A prospect names those of its customer; when it names none, the customer keeps its lists. */
export async function storePriceLists(db: Sql, records: readonly PersonRecord[], company: number): Promise<void> {
  const lists = new Map(records.filter(({ ti, lis }) => ti === 'S' || (ti === 'P' && lis?.length))
    .map(({ ti, ids, idsrd, lis }) => [String((ti === 'S' ? ids : idsrd) ?? ''), lis ?? []]));
  if (lists.size === 0) return;
  await db.run(sql`DELETE FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto IN ${oneOf([...lists.keys()])}`);
  await insert(db, 'sog_listini', [...lists].flatMap(([id_soggetto, lis]) =>
    lastOfEach(lis.map(({ prg, idl }) => ({ id_soggetto, id_az_mrv: company, progressivo: prg, id_listino: String(idl).trim() })), ({ id_listino }) => id_listino)));
}
