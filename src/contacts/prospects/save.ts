import { idO_inserisciListini } from '#articles/price-lists.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insertOne, update } from '#database/insert.ts';
import type { AnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { correctPerson } from '../correct.ts';
import { refreshSubject } from '../opened.ts';
import type { Person } from '../person.ts';
import { idRubr_calcolaRagSocRic } from '../record.ts';
import type { ReferenceCustomer } from '../reference-customers.ts';
import { storePriceLists } from '../store.ts';
import { device_inserisciSogAddInfo, removeTerms } from '../terms.ts';
import { checkCodes, editsOf, type ProspectEntry } from './rules/entry.ts';

export interface ProspectDraft {
  readonly entry: ProspectEntry;
  /** A prospect that is being changed, as the form has shown it. */
  readonly changed?: Person | undefined;
  /** The customer whose terms the prospect gets. Null takes its terms away, undefined keeps them. */
  readonly reference?: ReferenceCustomer | null | undefined;
}

/** Stores a prospect, to be sent later. Returns its `id_qel`, which is negative until the server knows the prospect. */
export async function idP_salvaProspect(db: Sql, draft: ProspectDraft): Promise<number> {
  const company = getIdDitta();
  checkCodes(editsIn(draft), draft.entry);
  const prospect = await step('PROSP', db.transaction(async (db) => {
    if (await isKnown(db, draft)) throw new Failure(text('mob.G_ProspOSoggDupl'));
    const prospect = await store(db, company, draft);
    await lendTerms(db, company, prospect, draft.reference);
    return prospect;
  }), 'mob.G_SalvataggioFallito');
  await refreshSubject(db, company, { tipo: 'P', id: prospect });
  return prospect;
}

/** What the user has entered or changed. */
const editsIn = ({ changed, entry }: ProspectDraft): Partial<ProspectEntry> => (changed ? editsOf(changed, entry) : entry);

/** Whether another person in any company has the same VAT number or tax code. One that stays as it was may be there twice: a colleague can have written down the same prospect. */
async function isKnown(db: Sql, draft: ProspectDraft): Promise<boolean> {
  const { piva, cod_fisc } = editsIn(draft);
  const others = await db.select(sql`
    SELECT id FROM anasog WHERE (piva = ${piva || null} OR cod_fisc = ${cod_fisc || null} COLLATE NOCASE) AND id IS NOT ${draft.changed?.id ?? null} LIMIT 1`);
  return others.length > 0;
}

/** Stores a new prospect, or what the user has changed in one: the office may have changed the rest while the form was open. */
async function store(db: Sql, company: number, draft: ProspectDraft): Promise<number> {
  const { changed, reference } = draft;
  const [known] = changed ? await db.select<AnasogRow>(sql`SELECT * FROM anasog WHERE id = ${changed.id} AND tipo IS NOT 'S'`) : [];
  if (changed && !known) throw new Failure(text('mob.G_ErrSogNonInAnag')); // it has become a customer since its form was opened
  const edits = editsIn(draft);
  const { rag_soc_1, rag_soc_2 } = { ...known, ...edits } as ProspectEntry;
  const data = { ...edits, rag_soc_ric: idRubr_calcolaRagSocRic(rag_soc_1, rag_soc_2, 'P') };
  if (known) {
    await correctPerson(db, known.id, { ...data, ...(reference !== undefined && { idsogrif: reference?.ids ?? null }) });
    return known.id_qel!;
  }
  const id = await insertOne(db, 'anasog', { ...data, id_az_mrv: company, tipo: 'P', attivo_sn: 'S', modificato: 1, whenlog: Date.now() });
  await update(db, 'anasog', { id_qel: -id }, sql`id = ${id}`); // the row's number is never used again: after a lost answer the server knows the prospect by it
  return -id;
}

/**
 * Gives a prospect the price lists of its reference customer and a copy of its terms, but not a dispute, which concerns only the customer.
 * If the customer is in the address book, its price lists are there, too, and may be newer.
 */
async function lendTerms(db: Sql, company: number, prospect: number, reference?: ReferenceCustomer | null): Promise<void> {
  if (reference === undefined) return;
  await removeTerms(db, company, 'P', [prospect]);
  if (reference === null) return;
  const { ids, infocom, listini = [] } = reference;
  await device_inserisciSogAddInfo(db, company, [{ ...infocom, idsgg: ids, idProsp: prospect, blocco: infocom.blocco && 'N' }]);
  const known = await db.select(sql`SELECT id FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND id_sogg = ${ids}`);
  if (known.length > 0) return;
  await storePriceLists(db, [{ ti: 'P', idsrd: ids, lis: listini.map(({ prog, idl }) => ({ prg: prog, idl })) }], company);
  await idO_inserisciListini(db, company, listini.map(({ dati }) => dati));
}
