import { afterEach, expect, test } from 'vitest';
import { getJsonLastSyncroDate, idOrd_updateDataSync } from '#core/last-sync.ts';
import { importaAgenti } from '#database/flags.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idRubr_trasfAgeDaJsonADB } from './import-agents.ts';

afterEach(() => dataFolder.remove('Rubrica'));

test('agents are read from the files of older versions; without files they come with the next download', async () => {
  const db = await memoryDatabase();
  await db.runMany('INSERT INTO sog_age (id_ditta, id_anag, tp_anag, cod_age) VALUES (?, ?, ?, ?)', [[5, '8', 'S', 'NEW'], [6, '7', 'S', 'NEW']]);
  for (const company of [5, 6]) await idOrd_updateDataSync(db, company, '_RUBR', 1000);
  const agents = (...codes: string[]) => ({ infocomm: { agerif: codes.map((cod) => ({ cod: `${cod} `, rs1: `Agent ${cod}` })) } });
  await dataFolder.write('Rubrica/SoggAddInfo/5_7.json', JSON.stringify(agents('A1', 'A2')).replaceAll('"infocomm"', "'infocomm'"));
  await dataFolder.write('Rubrica/SoggAddInfo/5_8.json', JSON.stringify(agents('A1')));
  await dataFolder.write('Rubrica/SoggAddInfo/5_9.json', 'broken');
  await dataFolder.write('Rubrica/ProspAddInfo/5_90.json', JSON.stringify(agents('A2')));
  importaAgenti.value = ['5', '6'];
  await idRubr_trasfAgeDaJsonADB(db);
  expect((await db.select<object>(sql`SELECT id_ditta, tp_anag, id_anag, cod_age FROM sog_age ORDER BY 1, 2 DESC, 3, 4`)).map((row) => Object.values(row).join(' ')))
    .toEqual(['5 S 7 A1', '5 S 7 A2', '5 S 8 NEW', '5 P 90 A2', '6 S 7 NEW']);
  expect(await db.select(sql`SELECT codice, ragsoc FROM agenti WHERE id_ditta = 5 ORDER BY 1`)).toEqual([{ codice: 'A1', ragsoc: 'Agent A1' }, { codice: 'A2', ragsoc: 'Agent A2' }]);
  expect(getJsonLastSyncroDate()).toEqual({ '5|_RUBR': '1000' });
  expect([importaAgenti.value, await dataFolder.list('Rubrica')]).toEqual([[], []]);
});
