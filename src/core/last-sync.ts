// When what was last synchronised: the areas of each company, and single subjects.
import { step } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import type { ObjectSincroRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

export type AreaCode = '_RUBR' | '_GIRI' | '_SURF' | '_ARTI' | '_IMAG' | '_CATA' | '_LIST' | '_MAGA' | '_DOCU' | '_COHV' | '_PRCR' | '_QUES';

/** Milliseconds, as text, by company and area. */
type Times = Readonly<Partial<Record<`${number}|${AreaCode}`, string>>>;

const times = shared<Times>({});

/** When each area of each company was last synchronised: `getJsonLastSyncroDate()['7|_RUBR']`; nothing when it never was. */
export const getJsonLastSyncroDate = (): Times => times.value;

/** Reads these times anew. */
export async function estraiProprietaLastSync(db: Sql): Promise<void> {
  const rows = await db.select<{ valore: string; id_az_mrv: number }>(sql`SELECT valore, id_az_mrv FROM cfg_prop WHERE codice = 'LSYNC' ORDER BY id`);
  times.value = Object.fromEntries(rows.map(({ valore, id_az_mrv }) => {
    const [time, area] = valore.split('|');
    return [`${id_az_mrv}|${area}`, time];
  }));
}

/** Notes when an area of a company was synchronised: the time before its first request. What single subjects were given before no longer counts. */
export async function idOrd_updateDataSync(db: Sql, company: number, area: AreaCode, time: number): Promise<void> {
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM object_sincro WHERE id_ditta = ${company} AND area = ${area}`);
    await removeTime(db, company, area);
    await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente, whenlog) VALUES ('LSYNC', ${`${time}|${area}`}, ${company}, 'P', ${time})`);
  });
  await estraiProprietaLastSync(db);
}

/** Forgets when an area of a company was synchronised: the next time everything is downloaded. */
export async function forgetSync(db: Sql, company: number, area: AreaCode): Promise<void> {
  await removeTime(db, company, area);
  await estraiProprietaLastSync(db);
}

const removeTime = (db: Sql, company: number, area: AreaCode): Promise<number> =>
  db.run(sql`DELETE FROM cfg_prop WHERE codice = 'LSYNC' AND id_az_mrv = ${company} AND substr(valore, instr(valore, '|') + 1) = ${area}`);

/** Notes when a single subject was synchronised: `{ area: '_DOCU', tp_object: 'SOG_S', id_object: '104', id_ditta: 7, whenlog: time }`. */
export async function idO_updateDataPuntuale(db: Sql, { area, tp_object, id_object, id_ditta, whenlog }: ObjectSincroRow): Promise<void> {
  await step('syncdate', db.run(sql`
    INSERT OR REPLACE INTO object_sincro (area, tp_object, id_object, id_ditta, whenlog)
    VALUES (${area}, ${tp_object}, ${id_object}, ${id_ditta}, ${whenlog})`), 'mob.G_ImpossibileAggiornareDati');
}

/** Forgets when a single subject was synchronised. */
export const forgetSubjectSync = (db: Sql, { area, tp_object, id_object, id_ditta }: Omit<ObjectSincroRow, 'whenlog'>): Promise<number> =>
  db.run(sql`DELETE FROM object_sincro WHERE area = ${area} AND tp_object = ${tp_object} AND id_object = ${id_object} AND id_ditta = ${id_ditta}`);

/** What is noted of single subjects, by any of its columns: `{ id_ditta: 7, tp_object: 'SOG_S', id_object: '104', area: '_RUBR' }`. */
export const idSO_getInfoSyncPuntuale = (db: Sql, { area, tp_object, id_object, id_ditta }: Partial<ObjectSincroRow> = {}): Promise<ObjectSincroRow[]> => {
  const is = (column: Query, value?: string | number | null): Query => (value === undefined ? sql`` : sql`AND ${column} = ${value}`);
  return db.select(sql`
    SELECT * FROM object_sincro
    WHERE TRUE ${is(sql`area`, area)} ${is(sql`tp_object`, tp_object)} ${is(sql`id_object`, id_object)} ${is(sql`id_ditta`, id_ditta)} ORDER BY rowid`);
};

/** When an area of a subject was last synchronised, alone or with his company; 0 when it never was, or when he needs everything anew. */
export async function subjectSyncTime(db: Sql, subject: Omit<ObjectSincroRow, 'whenlog'> & { readonly area: AreaCode }): Promise<number> {
  const [own] = await idSO_getInfoSyncPuntuale(db, subject);
  return own ? own.whenlog ?? 0 : Number(getJsonLastSyncroDate()[`${subject.id_ditta}|${subject.area}`] ?? 0);
}
