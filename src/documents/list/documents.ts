// The documents in a list, with everything that their rows show.
import { currentKey } from '#contacts/current-key.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheDocRow, VsgDocumentiRow } from '#database/rows.ts';
import { every, oneOf, sql, type Query } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import type { Source } from '#ui/source.ts';
import { ofSubject } from '../of-person.ts';
import { conditionsIn, type DocumentFilter } from './filter.ts';
import { documentNames } from './names.ts';

/** Whose documents are listed: those of a customer or prospect, or those of a case. Without either all of the current company. */
export interface Scope { readonly subject?: SubjectKey | undefined; readonly idCase?: number | undefined }

/** "open": the ERP doesn't have them yet. */
export type Stage = 'open' | 'erp';

/** One that only its case knows has no local id, and few other fields. */
export interface ListedDocument extends Omit<VsgDocumentiRow, 'id_app'> {
  readonly id_app: number | null;
  /** As the company writes it. */
  readonly number: string;
  readonly type: string | undefined;
  readonly hidesPrices: boolean;
}

const orders = { open: sql`dt_ord DESC, cod_doc, nr_doc_web DESC, id_app DESC`, erp: sql`dt_ord DESC, cod_doc DESC, nr_doc_erp DESC, id_app DESC` };

export const documentsOf = (db: Sql, stage: Stage, scope: Scope, filter: DocumentFilter): Source<ListedDocument> => ({
  tables: ['documenti', 'pratiche_doc', 'mail_doc', 'anasog'],
  async page(offset, limit) {
    const condition = matches(stage, scope, filter);
    if (scope.idCase) return { records: await inCase(db, scope.idCase, stage, condition, conditionsIn(filter) > 0), last: true };
    return withNames(await read(db, stage, sql`
      id_app IN (SELECT id_app FROM vsg_documenti WHERE ${condition} ORDER BY ${orders[stage]} LIMIT ${limit} OFFSET ${offset})`));
  },
});

const read = (db: Sql, stage: Stage, condition: Query): Promise<VsgDocumentiRow[]> =>
  db.select(sql`SELECT * FROM vsg_documenti WHERE ${condition} ORDER BY ${orders[stage]}`);

function matches(stage: Stage, { subject }: Scope, { code, number, name, subject: of, stato, sent }: DocumentFilter): Query {
  const isOpen = stage === 'open';
  return every([
    sql`id_ditta = ${getIdDitta()}`,
    isOpen ? sql`ifnull(id_doc_erp, '') = ''` : sql`id_doc_erp <> ''`,
    subject && ofSubject(currentKey(subject)),
    holds(sql`cod_doc`, code),
    number.trim() && (isOpen ? sql`nr_doc_web = ${Number(number)}` : sql`nr_doc_erp = ${Number(number)}`),
    holds(sql`rag_soc`, name),
    holds(sql`cod_sog`, of),
    isOpen && stato && sql`stato = ${stato}`,
    isOpen && sent && (sent === 'ERR' ? sql`'S' IN (err_trasf_mrv, err_trasf_erp)` : sql`inviato_sn = ${sent}`),
  ]);
}

/** A case names its documents by any of their ids. It has those of the ERP as numbers, so that no index finds "0012": all documents are compared once. */
const linked = (idCase: number): Query => sql`
  pratiche_doc p LEFT JOIN documenti own ON own.id_app = p.id_doc_app
    LEFT JOIN documenti sent ON own.id_app IS NULL AND sent.id_mrv = p.id_doc_mrv AND sent.id_ditta = ${getIdDitta()}
    LEFT JOIN documenti erp ON erp.id_doc_erp = p.id_doc_erp AND erp.id_app IN (
      SELECT id_app FROM documenti WHERE id_ditta = ${getIdDitta()} AND id_doc_erp IN (SELECT id_doc_erp FROM pratiche_doc WHERE id_pratica_t = ${idCase}))
  WHERE id_pratica_t = ${idCase}`;
const localId = sql`coalesce(own.id_app, sent.id_app, erp.id_app)`;

/** The local ids of the documents of a case. */
export const documentsInCase = (idCase: number): Query => sql`(SELECT ${localId} FROM ${linked(idCase)})`;

type Link = PraticheDocRow & { readonly id_app: number | null };

/** The documents of a case. A filter leaves out those that are not on the device. */
async function inCase(db: Sql, idCase: number, stage: Stage, condition: Query, filtered: boolean): Promise<ListedDocument[]> {
  const links = await db.select<Link>(sql`
    SELECT p.*, ${localId} AS id_app FROM ${linked(idCase)} GROUP BY ifnull(${localId}, -id_pratica_doc_app)`);
  const stored = await read(db, stage, sql`id_app IN ${oneOf(links.flatMap(({ id_app }) => id_app ?? []))} AND ${condition}`);
  const others = filtered ? [] : links.filter(({ id_app, id_doc_erp }) => id_app === null && Boolean(id_doc_erp) === (stage === 'erp')).map(elsewhere);
  return withNames([...stored, ...others].toSorted((a, b) => (b.dt_ord ?? 0) - (a.dt_ord ?? 0)));
}

/** What a case knows of a document that is not on the device. */
const elsewhere = ({ id_doc_mrv, id_doc_erp, cod_doc, nr_doc, rag_soc_sog, data_doc }: Link): VsgDocumentiRow => ({
  id_app: null, id_ditta: getIdDitta(), id_mrv: id_doc_mrv, id_doc_erp: id_doc_erp ? String(id_doc_erp) : '', cod_doc,
  nr_doc_web: Number(nr_doc), nr_doc_erp: Number(nr_doc), rag_soc: rag_soc_sog, dt_ord: data_doc,
} as Partial<VsgDocumentiRow> as VsgDocumentiRow);

/** Adds what the company's lists say about the documents. */
async function withNames(documents: readonly VsgDocumentiRow[]): Promise<ListedDocument[]> {
  const { typeOf, numberOf } = await documentNames();
  return documents.map((document) => {
    const type = typeOf(document.cod_doc);
    return { ...document, number: numberOf(document), type: type?.des, hidesPrices: type?.viprz === 'N' };
  });
}
