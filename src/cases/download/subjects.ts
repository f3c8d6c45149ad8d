// Downloads the customers and prospects of cases, for users who don't have the whole address book.
import type { Failure } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import { idColumn } from '#contacts/person.ts';
import { idSO_syncSingolaAnagrafica } from '#contacts/subject-sync/download.ts';
import { inBlocks } from '#core/server/blocks.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { CaseRecord } from './record.ts';

/** A customer by its `id_sogg`, or a prospect by its `id_qel`: "S104", "P71". */
export type Subject = `${'S' | 'P'}${string | number}`;

export const subjectsOf = (records: readonly CaseRecord[]): Subject[] =>
  records.flatMap<Subject>(({ idSogg, idPro }) => (idSogg ? `S${idSogg}` : idPro ? `P${idPro}` : []));

/** Those that a lost connection or an error of the server has left out. The next time completes them. */
const left = (company: number) => stored<readonly Subject[]>(`subjectsOfCases_${company}`, []);

/** Downloads a customer or prospect with its terms. */
export const refreshSubject = (db: Sql, company: number, subject: Subject): Promise<void> =>
  idSO_syncSingolaAnagrafica(db, { company, kind: subject[0] as 'S' | 'P', id: subject.slice(1), terms: true });

/** Downloads several of them, the missing ones first. One that the server refuses stays as it is. */
export async function refreshSubjects(db: Sql, company: number, subjects: readonly Subject[]): Promise<void> {
  const known = new Set<string>();
  for (const kind of ['S', 'P'] as const) {
    const ids = subjects.filter((subject) => subject.startsWith(kind)).map((subject) => subject.slice(1));
    const stored = await db.select<{ id: string }>(sql`
      SELECT ${idColumn(kind)} AS id FROM anasog WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${idColumn(kind)} IN ${oneOf(ids)}`);
    for (const { id } of stored) known.add(kind + id);
  }
  const wanted = new Set([...subjects.toSorted((a, b) => Number(known.has(a)) - Number(known.has(b))), ...left(company).value]);
  const refresh = async ([subject]: readonly Subject[]): Promise<void> => {
    const failure = await refreshSubject(db, company, subject!).then(() => undefined, (error: Failure) => error);
    const { status = 200 } = (failure?.cause ?? {}) as Partial<ServerError>;
    wanted.delete(subject!);
    if (status === 0 || status >= 500) wanted.add(subject!); // at the end, so that the others come before it the next time
    if (status === 0) throw failure!;
    if (failure) console.warn(failure);
  };
  await inBlocks({ label: 'mob.Load_SincronizzoSoggetti', items: [...wanted], size: 1, atOnce: 4, ask: refresh, store: async () => {} }).catch(console.warn);
  left(company).value = [...wanted];
}
