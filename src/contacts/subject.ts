// People with their terms: whoever a document, a price or a case is for.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { AttributiRow, DestinatariRow, IndirizziMailRubrRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idExt_localizza } from '#device/links.ts';
import type { Kind, Person, Visit } from './person.ts';
import { referenceCustomers } from './reference-customers.ts';
import { provinceOf } from './rules/person-text.ts';
import { readTerms, type Agent, type CommercialInfo } from './terms.ts';

/** A mail address of a customer or of one of its contact persons. In that case its id is "C_" followed by that of the contact person. */
export type MailAddress = Omit<IndirizziMailRubrRow, 'id_mail'> & { readonly id_mail: number | string };

/** A person that was opened from a visit round has the visit, too. */
export interface SubjectData extends Person, Partial<Visit> { readonly listaEmail?: readonly MailAddress[] }

/** In spite of their names, `descr` is the code of the price list, and `codlis` is its description. */
interface PriceList { readonly div: string | null; readonly descr: string | null; readonly codlis: string | null; readonly progr: number }

/** The terms of a person. A prospect has those of its reference customer. */
export interface InfoComm extends CommercialInfo {
  /** The price lists, in the order in which they are searched for a price. */
  readonly listini?: readonly PriceList[];
  /** The classes of a customer. */
  readonly cls?: readonly AttributiRow[] | null;
}

/** Somebody with its terms. */
export interface Party { readonly subject: SubjectData; readonly terms: InfoComm }

interface SubjectIds {
  /** The id of a customer. */
  readonly idSogg: string | null;
  /** The id of anyone else. */
  readonly idQel: number | null;
  readonly company: number;
}

/** Reads a person of a company with its terms. A customer is given by its `id_sogg`, anyone else by `id_qel`. */
export async function idExt_caricaInfoComSogPerId(db: Sql, id: string | number, kind: Kind, company = getIdDitta()): Promise<Party> {
  const [person] = id === '' ? [] : await idRubr_getAnagrafica(db, kind, id, company);
  if (!person) throw new Failure(`${text('mob.G_ErrSogNonInAnag')} (id: ${id} - ${kind} - 0)`);
  return withTerms(db, person);
}

/** Reads the terms of a person. */
export async function withTerms(db: Sql, person: Person): Promise<Party> {
  const key = { idSogg: person.id_sogg, idQel: person.id_qel, company: person.id_az_mrv! };
  const [terms, listaEmail] = await Promise.all([termsOf(db, { ...key, kind: person.tipo }), person.tipo === 'S' ? idExt_caricaListaEmail(db, key) : undefined]);
  return { subject: { ...person, ...listaEmail && { listaEmail } }, terms };
}

async function termsOf(db: Sql, { kind, idSogg, idQel, company }: SubjectIds & { readonly kind: Kind }): Promise<InfoComm> {
  const id = kind === 'P' ? idQel : idSogg;
  const terms = await readTerms(db, company, kind, id);
  const listsOf = { S: idSogg, P: terms.idsgg ?? null, C: null, U: null }[kind]; // a prospect has those of its reference customer
  const [agerif, listini, cls] = await Promise.all([
    kind === 'S' || kind === 'P' ? db.select<Agent>(sql`
      SELECT cod_age AS cod, ragsoc AS rs1 FROM sog_age s LEFT JOIN agenti a ON a.id_ditta = s.id_ditta AND a.codice = s.cod_age
      WHERE s.id_ditta = ${company} AND tp_anag = ${kind} AND id_anag = ${String(id)} ORDER BY id_sog_age`) : [],
    db.select<PriceList>(sql`
      SELECT cod_divisa AS div, cod_listino AS descr, des_listino AS codlis, progressivo AS progr
      FROM sog_listini s JOIN listini l ON l.id_listino = s.id_listino AND l.id_ditta = s.id_az_mrv
      WHERE s.id_az_mrv = ${company} AND id_soggetto = ${listsOf} ORDER BY progressivo`),
    kind === 'S' ? db.select<AttributiRow>(sql`
      SELECT * FROM attributi WHERE id_az_mrv = ${company} AND area = 'sog' AND id_oggetto = ${idSogg}
        AND (tipo_cnd NOT IN ('M', 'V') OR id_classif_p IS NOT NULL) ORDER BY rowid`) : null,
  ]);
  return { ...terms, agerif, listini, cls };
}

/** Finds the terms that a prospect has in documents: its own, or those of the company's usual reference customer. */
export async function idRub_controllaSogRif(own: InfoComm): Promise<InfoComm> {
  if (own.idsgg) return own;
  const [customer] = await referenceCustomers();
  if (!customer) throw new Failure(text('mob.Doc_NessunSogRiferimento'));
  return { ...customer.infocom, agerif: [], listini: [], cls: null };
}

/** Reads all people of one kind in a company, or a single one by its id: the `id_sogg` of a customer, the `id_qel` of anyone else. */
export const idRubr_getAnagrafica = (db: Sql, kind: Kind, id: string | number, company: number): Promise<Person[]> => db.select(sql`
  SELECT * FROM vsg_anasog WHERE tipo = ${kind} AND id_az_mrv = ${company}
  ${id === '' ? sql`` : kind === 'S' ? sql`AND id_sogg = ${String(id)}` : sql`AND id_qel = ${id}`} ORDER BY id`);

/** The mail addresses of a customer or prospect. With `contacts`, those of its contact persons follow. */
export async function idExt_caricaListaEmail(db: Sql, { idSogg, idQel, company }: SubjectIds, contacts = false): Promise<MailAddress[]> {
  const customer = idSogg && idSogg !== '0';
  const own = await db.select<MailAddress>(sql`
    SELECT * FROM indirizzi_mail_rubr
    WHERE id_az_mrv = ${company} AND ${customer ? sql`id_sogg = ${idSogg}` : sql`ifnull(id_sogg, '') IN ('', '0') AND id_qel = ${idQel}`} ORDER BY progressivo, id_mail`);
  if (!contacts) return own;
  return [...own, ...await db.select<MailAddress>(sql`
    SELECT 'C_' || id AS id_mail, id_sogg, id_qel, id_az_mrv, email, trim(ifnull(rag_soc_2, '') || ' ' || rag_soc_1) AS nota, 1 AS progressivo,
      'E' AS cod_tipo_indirizzo, 'E-mail' AS des_tipo_indirizzo
    FROM anasog WHERE tipo = 'C' AND id_az_mrv = ${company} AND trim(email) <> ''
      AND ${customer ? sql`manager_id_json_sog = ${idSogg}` : sql`manager_id_json_sog = '0' AND manager_id_json = ${idQel}`} ORDER BY rag_soc_ric, id`)];
}

/** The consignees of a customer. */
export const idRubr_getDestinatariSoggetto = (db: Sql, idSogg: string, company: number): Promise<DestinatariRow[]> =>
  db.select(sql`SELECT * FROM destinatari WHERE id_sogg = ${idSogg} AND id_ditta = ${company} ORDER BY rowid`);

/** Shows the address of a person on the map. For a stop of a visit round it is the place of the visit. */
export const idRubr_localizzaAnagrafica = (person: Person): Promise<void> =>
  idExt_localizza([person.indirizzo, person.localita, provinceOf(person)].filter(Boolean).join(' '));
