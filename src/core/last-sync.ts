// The times of the last synchronisation, for the areas of each company and for single subjects.
import { step } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import type { ObjectSincroRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

/** The codes of the areas. Most are codes of modules, too. But the area "_SURF" is the deadlines, and the module "_SURF" lets the user look at documents. */
export type AreaCode = '_RUBR' | '_GIRI' | '_SURF' | '_ARTI' | '_IMAG' | '_CATA' | '_LIST' | '_MAGA' | '_DOCU' | '_COHV' | '_PRCR' | '_QUES';

/** The times in milliseconds, as text, by company and area. */
type Times = Readonly<Partial<Record<`${number}|${AreaCode}`, string>>>;

const times = shared<Times>({});

/** The time when each area of each company was last synchronised: `getJsonLastSyncroDate()['7|_RUBR']`. It is undefined if that never happened. */
export const getJsonLastSyncroDate = (): Times => times.value;

/** Reads these times from the database. */
export async function estraiProprietaLastSync(db: Sql): Promise<void> {
  const rows = await db.select<{ valore: string; id_az_mrv: number }>(sql`SELECT valore, id_az_mrv FROM cfg_prop WHERE codice = 'LSYNC' ORDER BY id`);
  times.value = Object.fromEntries(rows.map(({ valore, id_az_mrv }) => {
    const [time, area] = valore.split('|');
    return [`${id_az_mrv}|${area}`, time];
  }));
}

/** Stores the time of an area's synchronisation, taken before its first request. The times of single subjects in this area are deleted. */
export async function idOrd_updateDataSync(db: Sql, company: number, area: AreaCode, time: number): Promise<void> {
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM object_sincro WHERE id_ditta = ${company} AND area = ${area}`);
    await removeTime(db, company, area);
    await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente, whenlog) VALUES ('LSYNC', ${`${time}|${area}`}, ${company}, 'P', ${time})`);
  });
  await estraiProprietaLastSync(db);
}

/** Deletes the time of an area's last synchronisation, so that the next one downloads everything. */
export async function forgetSync(db: Sql, company: number, area: AreaCode): Promise<void> {
  await removeTime(db, company, area);
  await estraiProprietaLastSync(db);
}

const removeTime = (db: Sql, company: number, area: AreaCode): Promise<number> =>
  db.run(sql`DELETE FROM cfg_prop WHERE codice = 'LSYNC' AND id_az_mrv = ${company} AND substr(valore, instr(valore, '|') + 1) = ${area}`);

/** Stores the time when a single subject was synchronised: `{ area: '_DOCU', tp_object: 'SOG_S', id_object: '104', id_ditta: 7, whenlog: time }`. */
export async function idO_updateDataPuntuale(db: Sql, { area, tp_object, id_object, id_ditta, whenlog }: ObjectSincroRow): Promise<void> {
  await step('syncdate', db.run(sql`
    INSERT OR REPLACE INTO object_sincro (area, tp_object, id_object, id_ditta, whenlog)
    VALUES (${area}, ${tp_object}, ${id_object}, ${id_ditta}, ${whenlog})`), 'mob.G_ImpossibileAggiornareDati');
}

/** Deletes the time when a single subject was synchronised. */
export const forgetSubjectSync = (db: Sql, { area, tp_object, id_object, id_ditta }: Omit<ObjectSincroRow, 'whenlog'>): Promise<number> =>
  db.run(sql`DELETE FROM object_sincro WHERE area = ${area} AND tp_object = ${tp_object} AND id_object = ${id_object} AND id_ditta = ${id_ditta}`);

/** Finds the stored times of single subjects by any of the columns: `{ id_ditta: 7, tp_object: 'SOG_S', id_object: '104', area: '_RUBR' }`. */
export const idSO_getInfoSyncPuntuale = (db: Sql, { area, tp_object, id_object, id_ditta }: Partial<ObjectSincroRow> = {}): Promise<ObjectSincroRow[]> => {
  const is = (column: Query, value?: string | number | null): Query => (value === undefined ? sql`` : sql`AND ${column} = ${value}`);
  return db.select(sql`
    SELECT * FROM object_sincro
    WHERE TRUE ${is(sql`area`, area)} ${is(sql`tp_object`, tp_object)} ${is(sql`id_object`, id_object)} ${is(sql`id_ditta`, id_ditta)} ORDER BY rowid`);
};

/** The time when an area of a subject was last synchronised, alone or with its whole company. It is 0 if everything must be downloaded. */
export async function subjectSyncTime(db: Sql, subject: Omit<ObjectSincroRow, 'whenlog'> & { readonly area: AreaCode }): Promise<number> {
  const [own] = await idSO_getInfoSyncPuntuale(db, subject);
  return own ? own.whenlog ?? 0 : Number(getJsonLastSyncroDate()[`${subject.id_ditta}|${subject.area}`] ?? 0);
}
