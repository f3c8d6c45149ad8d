import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import french from '../../../resources/json/glossarioFR.json';
import italian from '../../../resources/json/glossarioIT.json';
import type { Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { getGlossario, idL_ricaricaLingua, refreshTexts } from './language.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await db.run(sql`INSERT INTO aziende (id_az_mrv, cod_ditta, ambiente) VALUES (1, '001', 'P')`);
  await db.run(sql`INSERT INTO glossario (chiave, testo) VALUES ('mob.G_No', 'Giammai')`);
});
const customised = () => db.select(sql`SELECT chiave, testo FROM glossario`);
const language = () => idExt_getValoreCfgPropByCodice(db, 'LANGD');

test('a chosen language replaces all texts, also those that the company has customised, and is kept', async () => {
  await logIn(db);
  await db.run(sql`INSERT INTO glossario (chiave) VALUES ('mob.G_Annulla')`); // listed, but not customised
  await getGlossario(db);
  expect([text('mob.G_No'), text('mob.G_Annulla')]).toEqual(['Giammai', italian['mob.G_Annulla']]);
  await idL_ricaricaLingua(db, 'FR');
  expect([text('mob.G_No'), text('mob.G_Annulla')]).toEqual([french['mob.G_No'], french['mob.G_Annulla']]);
  expect(await customised()).toEqual([{ chiave: 'mob.G_Yes', testo: 'Oui' }]);
  await refreshTexts(db);
  expect(await language()).toBe('FR');
});

test('whoever chooses a language while the texts of the former one are on their way keeps the chosen one', async () => {
  await logIn(db);
  const { fetch: answer } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    vi.stubGlobal('fetch', answer);
    await idL_ricaricaLingua(db, 'FR');
    return answer(url, init);
  });
  await refreshTexts(db);
  expect([await language(), await customised()]).toEqual(['FR', [{ chiave: 'mob.G_Yes', testo: 'Oui' }]]);
});

test.each<[string, Switch, string]>([
  ['half an answer', 'cut-off', 'Connection error (LNG - 0)'],
  ['a refusal', 'refused', `${italian['mob.G_ImpCaricareDatiRiprovare']}<br>(LANG - 3 - Richiesta rifiutata)`],
])('after %s the language is as before', async (_, trouble, reason) => {
  await logIn(db, trouble);
  await expect(idL_ricaricaLingua(db, 'FR')).rejects.toThrow(reason);
  expect([await customised(), await language()]).toEqual([[{ chiave: 'mob.G_No', testo: 'Giammai' }], '']);
});

test('without customised texts on the server nothing changes; without companies the server is not asked', async () => {
  await logIn(db, 'missing');
  await idL_ricaricaLingua(db, 'FR');
  expect(await language()).toBe('');
  await db.run(sql`DELETE FROM aziende`);
  await expect(idL_ricaricaLingua(db, 'FR')).rejects.toThrow('NO_AZ');
});

test.each(['ES', 'constructor'])('the unknown language %s gives Italian', async (language) => {
  await getGlossario(db, language);
  expect(text('mob.G_Annulla')).toBe(italian['mob.G_Annulla']);
});
