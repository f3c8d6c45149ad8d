import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { noFilter, type CaseFilter } from '../filter/rules/filter.ts';
import { caseWith, idPra_caricaPraticheDaDB } from './query.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, settings: { id_utente: '7' } };
  const day = (date: number): number => new Date(2026, 11, date).getTime();
  await db.runMany(`
    INSERT INTO pratiche_t (id_ditta, id_pratica_t, numero, titolo, descrizione, priorita, dt_apertura, dt_scadenza, letta, notifica, riferimento, id_soggetto, id_prospect, id_cls1, tipo)
    VALUES (?, ?, ?, ?, ?, ?, 1, ?, ?, ?, ?, ?, ?, ?, 'S')`, [
    [1, 501, '10', 'Città', null, '1', day(3), 0, 2, 'Rossi', '7', null, 110],
    [1, 502, '9', 'Porta', 'in città', '4', day(1), 1, 0, 'Rossini', null, 7, 111],
    [1, 503, '120', 'Fune', null, '4', day(2), 1, null, 'Neri', '8', null, null],
    [2, 504, '10', 'Città', null, '1', day(1), 0, 5, 'Rossi', '7', null, 110],
  ]);
  await db.run(sql`UPDATE pratiche_t SET dt_schedula = dt_scadenza + ${10 * 3_600_000}`); // at ten o'clock
  await db.runMany('INSERT INTO pratiche_r (id_pratica_t, progressivo, dt_incarico, stato, id_utente_incaricato, titolo_wf_r) VALUES (?, ?, 1, ?, ?, ?)',
    [[501, 1, 'C', 3, 'Inizio'], [501, 2, 'L', 7, 'Verifica'], [502, 1, 'A', 3, 'Inizio'], [504, 1, 'A', 7, 'Inizio']]);
  await db.runMany('INSERT INTO anasog (id_az_mrv, tipo, id_sogg, id_qel, rag_soc_1, rag_soc_2) VALUES (?, ?, ?, ?, ?, ?)', [
    [1, 'S', '7', 0, 'Rossi', 'Srl'], [1, 'P', null, 7, 'Rossini', null], [1, 'U', null, 7, 'Anna', 'Utente'], [1, 'C', null, 7, 'Marta', 'Contatto'], [2, 'S', '7', 0, 'Altra', null],
  ]);
});

const found = async (filter: Partial<CaseFilter>): Promise<number[]> => (await idPra_caricaPraticheDaDB(db, { ...noFilter, ...filter })).map(({ id_pratica_t }) => id_pratica_t);

test('each case of the company is listed once, with its active step and its own customer or prospect', async () => {
  expect(await idPra_caricaPraticheDaDB(db, noFilter)).toMatchObject([
    { id_pratica_t: 501, titolo_wf_r: 'Verifica', id_utente_incaricato: 7, rag_soc: 'Rossi Srl' },
    { id_pratica_t: 502, titolo_wf_r: 'Inizio', rag_soc: 'Rossini' },
    { id_pratica_t: 503, titolo_wf_r: null, rag_soc: '' },
  ]);
  expect(await caseWith(db, 504)).toMatchObject({ id_ditta: 2, rag_soc: 'Altra' });
});

test.each<[Partial<CaseFilter>, number[]]>([
  [{ pratiche_mostrate: 'INCARICO' }, [501]],
  [{ pratiche_mostrate: 'DICOMPETENZA' }, [501, 502, 503]],
  [{ numero: '1' }, [501, 503]],
  [{ soggetto: 'ross' }, [501, 502]],
  [{ tit_desc: 'CITTÀ' }, [501, 502]],
  [{ tit_passo: 'ini' }, [502]],
  [{ solo_nuove: true }, [501]],
  [{ solo_notificate: true }, [501]],
  [{ classes: [{ id_cls: 110, num_cls: 1, valore: '', descrizione: '' }, { id_cls: 111, num_cls: 1, valore: '', descrizione: '' }] }, [501, 502]],
  [{ data_scad_da: new Date(2026, 11, 2).getTime(), data_scad_a: new Date(2026, 11, 2).getTime() }, [503]],
  [{ data_schedula_da: new Date(2026, 11, 2).getTime(), data_schedula_a: new Date(2026, 11, 2).getTime() }, [503]],
  [{ id_soggetto: '7' }, [501]],
  [{ id_prospect: 7 }, [502]],
])('the filter %j finds %j', async (filter, expected) => {
  expect(await found(filter)).toEqual(expected);
});

test.each([['', [501, 502, 503]], ['xy', [501, 502, 503]], ['Ps', [502, 503, 501]], ['n', [501, 503, 502]], ['S', [501, 503, 502]]])('the order %j', async (ATORC, expected) => {
  company.value = { ...company.value, settings: { ATORC } };
  expect(await found({})).toEqual(expected);
  const pages = await Promise.all([0, 1, 2].map((offset) => idPra_caricaPraticheDaDB(db, noFilter, offset, 1)));
  expect(pages.flat().map(({ id_pratica_t }) => id_pratica_t)).toEqual(expected);
});

test('the list of a large company is there at once', async () => {
  await db.run(sql`
    WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 30000)
    INSERT INTO anasog (id_az_mrv, tipo, id_sogg, id_qel, rag_soc_1) SELECT 1, iif(i % 2, 'S', 'P'), iif(i % 2, CAST(i AS TEXT), NULL), i, 'Nome' FROM n`);
  await db.run(sql`
    INSERT INTO pratiche_t (id_ditta, id_pratica_t, numero, dt_apertura, tipo, id_soggetto, id_prospect)
    SELECT 1, 1000 + id_qel, id_qel, id_qel, 'S', id_sogg, iif(id_sogg IS NULL, id_qel, NULL) FROM anasog WHERE id_qel BETWEEN 100 AND 3100`);
  await db.run(sql`INSERT INTO pratiche_r (id_pratica_t, progressivo, dt_incarico, stato, id_utente_incaricato) SELECT id_pratica_t, 1, 1, 'A', 7 FROM pratiche_t WHERE id_pratica_t > 1000`);
  company.value = { ...company.value, settings: { ATORC: 'Zp', id_utente: '7' } };
  const begun = performance.now();
  expect(await idPra_caricaPraticheDaDB(db, { ...noFilter, pratiche_mostrate: 'INCARICO' }, 0, 60)).toHaveLength(60);
  expect(performance.now() - begun).toBeLessThan(1000); // without an index it takes six seconds, with one ten milliseconds
});
