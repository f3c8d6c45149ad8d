import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import type { PersonRecord } from './record.ts';
import { customersFound, filter, filtersSet, idRubr_ricercaRubrica, noFilter, type ContactFilter } from './search.ts';
import { storePeople } from './store.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
  const people: Record<string, Omit<PersonRecord, 'ti'>[]> = {
    S: [
      { ids: '1', fn: 'Caffè Niccolò', tps: 'C', cods: '000001', ci: 'Forlì', iva: '01234567897', op: '(0543) 1', em: 'bar@example.com' },
      { ids: '2', fn: 'acme', ln: '--', tps: 'F', cods: 'X77' },
    ],
    P: [{ idc: 5, fn: 'Acme 100%', cp: '333 7', idsrd: '1' }],
    U: [{ idc: 6, fn: 'Ada', ln: 'Acmei' }],
    C: [{ idc: 8, fn: 'Zoe', ln: 'Rossi', mis: '2' }, { idc: 7, fn: 'Zoe', ln: 'Rossi', mis: '1' }, { idc: 9, fn: 'Zoe', ln: 'Rossi', mi: 5 }],
  };
  for (const [ti, all] of Object.entries(people)) await storePeople(db, all.map((one) => ({ ...one, ti })) as PersonRecord[], 1);
  await storePeople(db, [{ ti: 'S', ids: '1', fn: 'Caffè di un’altra ditta' }], 2);
  await db.runMany('INSERT INTO sog_age (id_ditta, tp_anag, id_anag, cod_age) VALUES (?, ?, ?, ?)', [[1, 'S', '2', 'A1'], [1, 'P', '5', 'A1'], [2, 'S', '1', 'A1']]);
  await db.run(sql`INSERT INTO attributi (id_az_mrv, area, id_oggetto, cod_cls, codice) VALUES (1, 'sog', '1', 'S1', 'N')`);
  await db.run(sql`UPDATE anasog SET modificato = 1 WHERE id_qel = 5`);
  await db.run(sql`UPDATE anasog SET rag_soc_ric = 'CAFFè NICCOLò' WHERE id_sogg = '1'`); // as older versions stored it
});

const found = async (search: string, set: Partial<ContactFilter> = {}): Promise<string[]> => {
  filter.value = { ...noFilter, ...set };
  return (await idRubr_ricercaRubrica(db, search)).map(({ rag_soc_ric, manager_name }) => [rag_soc_ric, manager_name].filter(Boolean).join(' / '));
};

const [cafe, acme, prospect, user] = ['CAFFè NICCOLò', 'ACME', 'ACME 100%', 'ACMEI ADA'];
const contacts = ['ROSSI ZOE / Acme 100%', 'ROSSI ZOE / Caffè Niccolò', 'ROSSI ZOE / acme'];

test.each<[string, Partial<ContactFilter>, string[]]>([
  ['', {}, [acme, prospect, user, cafe, ...contacts]],
  ['acme', {}, [acme, prospect, user]],
  ['caffè n', {}, [cafe]],
  [' x77 ', {}, [acme]],
  ['100%', {}, [prospect]],
  ['', { customers: 'S', prospects: 'S' }, [prospect, cafe]],
  ['', { suppliers: 'S' }, [acme]],
  ['acme', { users: 'S', contacts: 'S' }, [user]],
  ['', { modificato: 'S' }, [prospect]],
  ['', { piva: '4567 ' }, [cafe]],
  ['', { localita: ' forl ', email: 'BAR@' }, [cafe]],
  ['', { localita: 'FORLÌ' }, [cafe]],
  ['', { tel: '333' }, [prospect]],
  ['', { tel: '3337' }, [prospect]],
  ['', { tel: '0543/1' }, [cafe]],
  ['', { piva: '012 345 678 97' }, [cafe]],
  ['', { provincia: 'N' }, []],
  ['', { agent: 'A1' }, [acme, prospect]],
  ['', { classes: [{ cod: 'S1', tipo: 'V', val: 'N' }] }, [cafe]],
  ['', { classes: [{ cod: 'S1', tipo: 'V', val: 'S' }] }, []],
])('"%s" with %j finds %j', async (search, set, expected) => {
  expect(await found(search, set)).toEqual(expected);
  expect(filtersSet()).toBe(Object.keys(set).length);
});

test.each([
  ['è', 'CAFFÈ CAFFè Café CAFE', 'CAFFÈ CAFFè'],
  ['MÜLLER', 'MÜLLER Müller MILLER MULLER', 'MÜLLER Müller'],
  ['élève', 'ÉLÈVE Élève élève ELEVE', 'ÉLÈVE Élève élève'],
  ['weiß', 'WEISS WEIß WEIT', 'WEISS WEIß'],
  ['łódź', 'ŁÓDŹ łódź LODZ', 'ŁÓDŹ łódź'],
  ['ПЕТРОВ', 'ПЕТРОВ Петров ИВАНОВ', 'ПЕТРОВ Петров'],
  ['d’angelo', "D'ANGELO D’Angelo DANGELO", "D'ANGELO D’Angelo"],
])('accented and foreign letters match only themselves and their capitals, and both apostrophes are one: %s', async (text, names, expected) => {
  const found = await db.select<{ value: string }>(sql`SELECT value FROM json_each(${JSON.stringify(names.split(' '))}) WHERE ${holds(sql`value`, text)} ORDER BY key`);
  expect(found.map(({ value }) => value).join(' ')).toBe(expected);
});

test('blanks count only between words, as one, and alone they find everything', async () => {
  const names = ['BAR SPORT', 'BAR  SPORT', 'BARSPORT', ''];
  const held = async (text: string): Promise<string[]> =>
    (await db.select<{ value: string }>(sql`SELECT value FROM json_each(${JSON.stringify(names)}) WHERE ${holds(sql`value`, text)} ORDER BY key`)).map(({ value }) => value);
  for (const text of ['r s', ' bar  sport ', 'bar\u00A0sport\n']) expect(await held(text)).toEqual(['BAR SPORT', 'BAR  SPORT']);
  expect(await held(' ')).toEqual(names);
  expect(await found(' ', { piva: ' ', tel: ' ', email: ' ' })).toHaveLength(7);
  expect(filtersSet()).toBe(0);
});

test('no record comes twice on successive pages; all matching customers can be read at once', async () => {
  const pages = await Promise.all([0, 3, 6].map((offset) => idRubr_ricercaRubrica(db, '', offset, 3)));
  expect(new Set(pages.flat().map(({ id }) => id)).size).toBe(7);
  expect((await customersFound(db, 'a')).sort()).toEqual(['1', '2']);
});
