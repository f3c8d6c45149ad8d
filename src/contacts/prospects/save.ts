import { idO_inserisciListini } from '#articles/price-lists.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { refreshSubject } from '../opened.ts';
import { idRubr_calcolaRagSocRic, storePriceLists } from '../record.ts';
import type { ReferenceCustomer } from '../reference-customers.ts';
import { device_inserisciSogAddInfo, removeTerms } from '../terms.ts';
import { check, type ProspectEntry } from './rules/entry.ts';

export interface ProspectDraft {
  readonly entry: ProspectEntry;
  /** The row of a prospect that is being changed. */
  readonly id?: number | undefined;
  /** The customer whose terms the prospect gets. Null takes its terms away, undefined keeps them. */
  readonly reference?: ReferenceCustomer | null | undefined;
}

/** Stores a prospect, to be sent later. Returns its `id_qel`, which is negative until the server knows the prospect. */
export async function idP_salvaProspect(db: Sql, draft: ProspectDraft): Promise<number> {
  const company = getIdDitta();
  check(draft.entry);
  const prospect = await step('PROSP', db.transaction(async (db) => {
    if (await isKnown(db, draft)) throw new Failure(text('mob.G_ProspOSoggDupl'));
    const prospect = await store(db, company, draft);
    await lendTerms(db, company, prospect, draft.reference);
    return prospect;
  }), 'mob.G_SalvataggioFallito');
  await refreshSubject(db, company, { tipo: 'P', id: prospect });
  return prospect;
}

/** Whether another person in any company has the same VAT number or tax code. */
async function isKnown(db: Sql, { id, entry: { piva, cod_fisc } }: ProspectDraft): Promise<boolean> {
  const others = await db.select(sql`
    SELECT id FROM anasog WHERE (piva = ${piva || null} OR cod_fisc = ${cod_fisc || null} COLLATE NOCASE) AND id IS NOT ${id ?? null} LIMIT 1`);
  return others.length > 0;
}

async function store(db: Sql, company: number, { id, entry }: ProspectDraft): Promise<number> {
  const row = {
    ...entry, rag_soc_ric: idRubr_calcolaRagSocRic(entry.rag_soc_1, entry.rag_soc_2, 'P'),
    id_az_mrv: company, tipo: 'P', attivo_sn: 'S', modificato: 1, whenlog: Date.now(),
  };
  if (id === undefined) await db.run(sql`INSERT INTO anasog (rag_soc_1) VALUES ('')`);
  const [stored] = await db.select<{ id_qel: number }>({ // the id is the row's number, which is never used again: after a lost answer the server knows the prospect by it
    text: `UPDATE anasog SET (${Object.keys(row).join()}) = (${Object.keys(row).map(() => '?').join()}), id_qel = ifnull(id_qel, -id)
      WHERE id = ifnull(?, last_insert_rowid()) AND tipo IS NOT 'S' RETURNING id_qel`,
    params: [...Object.values(row), id ?? null],
  });
  if (!stored) throw new Failure(text('mob.G_ErrSogNonInAnag')); // it has become a customer since its form was opened
  return stored.id_qel;
}

/** Gives a prospect the price lists of its reference customer and a copy of its terms, but not a dispute, which concerns only the customer. */
async function lendTerms(db: Sql, company: number, prospect: number, reference?: ReferenceCustomer | null): Promise<void> {
  if (reference === undefined) return;
  await removeTerms(db, company, 'P', [prospect]);
  if (reference === null) return;
  const { ids, infocom, listini = [] } = reference;
  await device_inserisciSogAddInfo(db, company, [{ ...infocom, idsgg: ids, idProsp: prospect, blocco: infocom.blocco && 'N' }]);
  await storePriceLists(db, [{ ti: 'P', idsrd: ids, lis: listini.map(({ prog, idl }) => ({ prg: prog, idl })) }], company);
  await idO_inserisciListini(db, company, listini.map(({ dati }) => dati));
}
