import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { noFilter, type CaseFilter } from './rules/filter.ts';
import { idPra_checkFiltroDesc, idPra_eliminaFiltro, idPra_inizializzaFiltro, idPra_salvaFiltro, savedFilters } from './saved.ts';

let db: Database;
const work = (id: number): void => { company.value = { ...company.value, id }; };
beforeEach(async () => {
  db = await memoryDatabase();
  work(1);
});

const full: CaseFilter = {
  ...noFilter, descrizione: 'Urgenti', filtro_default: 'S', pratiche_mostrate: 'DICOMPETENZA', numero: '12', soggetto: 'D\'Amico', tit_desc: '50%', tit_passo: 'Verifica',
  solo_nuove: true, solo_notificate: true,
  classes: [
    { id_cls: 110, num_cls: 1, valore: 'ELE', descrizione: 'Guasto / Elettrico' }, { id_cls: 112, num_cls: 1, valore: 'POR', descrizione: 'Guasto / Porte' },
    { id_cls: 110, num_cls: 2, valore: 'ASC', descrizione: 'Persone / Ascensore' },
  ],
};

test('a saved filter has all its fields again, but neither dates nor a customer', async () => {
  const id = await idPra_salvaFiltro(db, { ...full, data_scad_da: 5, data_schedula_a: 6, id_soggetto: '104', subject: 'Rossi' });
  expect(await idPra_inizializzaFiltro(db, id)).toEqual({ ...full, id_filtri_t: id });
  const changed = { ...full, id_filtri_t: id, numero: '', solo_nuove: false, classes: full.classes.slice(2), pratiche_mostrate: 'INCARICO' } as const;
  expect(await idPra_salvaFiltro(db, changed)).toBe(id);
  expect([await idPra_inizializzaFiltro(db, id), await savedFilters(db)]).toEqual([changed, [expect.anything()]]);
});

test('each company has its own filters, and begins with one of them at most', async () => {
  const first = await idPra_salvaFiltro(db, full);
  const second = await idPra_salvaFiltro(db, { ...full, descrizione: 'Altre' });
  work(2);
  expect([await idPra_inizializzaFiltro(db), await savedFilters(db), await idPra_checkFiltroDesc(db, 'Urgenti')]).toEqual([undefined, [], false]);
  const other = await idPra_salvaFiltro(db, full);
  work(1);
  expect((await savedFilters(db)).map(({ id_filtri_t, filtro_default }) => [id_filtri_t, filtro_default])).toEqual([[second, 'S'], [first, 'N']]);
  expect([await idPra_checkFiltroDesc(db, 'urg'), await idPra_checkFiltroDesc(db, 'Nuovo')]).toEqual([true, false]);

  await idPra_eliminaFiltro(db, second);
  expect(await idPra_inizializzaFiltro(db)).toBeUndefined();
  expect(await db.select(sql`SELECT DISTINCT id_filtri_t AS id FROM filtri_r ORDER BY id`)).toEqual([{ id: first }, { id: other }]);
});
