import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { estraiProprietaLastSync, getJsonLastSyncroDate, idO_updateDataPuntuale, idOrd_updateDataSync, subjectSyncTime } from './last-sync.ts';

let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });

test('each area of each company has its own time, also after a restart', async () => {
  await idOrd_updateDataSync(db, 7, '_ARTI', 1000);
  await idOrd_updateDataSync(db, 8, '_LIST', 1000);
  await idOrd_updateDataSync(db, 7, '_LIST', 1000);
  await idOrd_updateDataSync(db, 7, '_LIST', 2000);
  const times = { '7|_ARTI': '1000', '8|_LIST': '1000', '7|_LIST': '2000' };
  expect(getJsonLastSyncroDate()).toEqual(times);
  await estraiProprietaLastSync(db);
  expect(getJsonLastSyncroDate()).toEqual(times);
});

test('the time of a subject is its own or, without one, that of its whole company', async () => {
  const subject = { area: '_RUBR', tp_object: 'SOG_S', id_object: '104', id_ditta: 7 } as const;
  const seen = [await subjectSyncTime(db, subject)];
  await idOrd_updateDataSync(db, 7, '_RUBR', 1000);
  seen.push(await subjectSyncTime(db, subject));
  await idO_updateDataPuntuale(db, { ...subject, whenlog: 2000 });
  seen.push(await subjectSyncTime(db, subject), await subjectSyncTime(db, { ...subject, id_object: '105' }));
  await idO_updateDataPuntuale(db, { ...subject, whenlog: null }); // download everything again
  seen.push(await subjectSyncTime(db, subject));
  expect(seen).toEqual([0, 1000, 2000, 1000, 0]);
});

test('a subject has a time of its own until its whole area is synchronised', async () => {
  const subject = { area: '_DOCU', tp_object: 'SOG_P', id_object: '77', id_ditta: 7, whenlog: 1000 };
  for (const other of [{}, { whenlog: 2000 }, { id_ditta: 8 }, { area: '_SURF' }]) await idO_updateDataPuntuale(db, { ...subject, ...other });
  expect(await db.select(sql`SELECT * FROM object_sincro WHERE area = '_DOCU' AND id_ditta = 7`)).toEqual([{ ...subject, whenlog: 2000 }]);
  await idOrd_updateDataSync(db, 7, '_DOCU', 3000);
  expect(await db.select(sql`SELECT area, id_ditta FROM object_sincro ORDER BY id_ditta`))
    .toEqual([{ area: '_SURF', id_ditta: 7 }, { area: '_DOCU', id_ditta: 8 }]);

  await db.run(sql`DROP TABLE object_sincro`);
  await expect(idO_updateDataPuntuale(db, subject)).rejects.toThrow(`${text('mob.G_ImpossibileAggiornareDati')} ( syncdate - no such table`);
});
