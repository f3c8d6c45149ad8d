import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { downloadCases } from '#cases/download/run.ts';
import { caseWith } from '#cases/list/query.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { answer } from '../../../backoffice/answer.ts';
import { changeCase } from '../../../backoffice/cases/demo.ts';
import { workOf } from '../../../backoffice/installations/demo.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { idImp_caricaImpiantoPratica } from '../load.ts';
import { idImp_inviaPraticheArt } from '../work/upload.ts';
import { keyOf, shownAtFirst, withNew } from './rules/shown.ts';
import { textsFor } from './rules/texts.ts';
import { leadingTo, parentsIn, turned, unfolded } from './rules/tree.ts';

const rows = [[0, 'A'], [1, 'A1'], [2, 'A1a'], [2, 'A1b'], [1, 'A2'], [0, 'B'], [1, 'B1']].map(([livello, name]) => ({ livello: livello as number, name: name as string }));
const names = (of: Iterable<{ name: string }>): string => [...of].map(({ name }) => name).join(' ');

test('at first the tree is open down to the selected parts, and a part that was closed remembers what was open below it', () => {
  const open = new Set(leadingTo(rows, ({ name }) => name === 'A1b'));
  expect([names(open), names(parentsIn(rows)), names(unfolded(rows, (row) => open.has(row)))]).toEqual(['A A1 A1b', 'A A1 B', 'A A1 A1a A1b A2 B']);
  const closed = turned(open, rows[0]!);
  expect([closed, turned(closed, rows[0]!)].map((open) => names(unfolded(rows, (row) => open.has(row))))).toEqual(['A B', 'A A1 A1a A1b A2 B']);
  expect(names(unfolded(rows, () => false))).toBe('A B');
});

test('parts that the office adds to a case are unfolded, and those that the user has folded stay so', () => {
  const parts = (...selected: readonly string[]) => rows.map((row, i) => ({ ...row, id_imp_rag: i, sel: selected.includes(row.name) ? 'S' : 'N' }));
  const shown = withNew(shownAtFirst, parts('A1b'));
  const folded = { ...shown, opened: turned(shown.opened, keyOf(parts()[0]!)) };
  const opened = (...selected: readonly string[]): string => names(parts().filter((part) => withNew(folded, parts(...selected)).opened.has(keyOf(part))));
  expect([opened('A1b'), opened('A1b', 'B1')]).toEqual(['A1 A1b', 'A1 A1b B B1']);
});

let db: Database;
let head: CaseListRow;
beforeEach(async () => {
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
  head = (await caseWith(db, 100_001))!;
});

const load = () => idImp_caricaImpiantoPratica(db, head);
const work = (): Promise<{ qta: number; sn_modificato: string }[]> => db.select(sql`SELECT id_pratica_art AS id, qta, sn_modificato FROM pratiche_art ORDER BY id_pratica_art`);

test('an installation is stored with everything that belongs to it, and is shown as it was if the server doesn’t answer properly', async () => {
  const loaded = await load();
  const motor = loaded.nodes[2]!;
  expect(motor).toMatchObject({ descr: 'Argano con motore di trazione 7,5 kW', sel: 'S', nr_pra_art: 2, cod_modulo_1: 'VER' });
  expect([loaded.notice, loaded.head.allegati.length, loaded.nodes[0]!.allegati.length]).toEqual([undefined, 4, 4]);
  expect(textsFor(loaded, loaded.nodes[3])).toEqual({
    installation: 'IMP-00412 - Impianti elevatori Le Magnolie', groups: 'Ascensore scala A - Locale macchine',
    components: 'MT-75KW Argano con motore di trazione 7,5 kW - FR-24V-2B Freno elettromagnetico 24 V a due bobine',
  });
  for (const [fault, notice] of [['cut-off', 'mob.Pra_ErrSincImpPra'], ['without=risultato', 'mob.Pra_ErrSalvaImpPra']] as const) {
    address.value = serverAddress([fault]);
    expect(await load()).toMatchObject({ notice: expect.stringContaining(text(notice)), nodes: { length: loaded.nodes.length } });
    expect(await work()).toHaveLength(3);
  }
});

test.each<Switch>(['bare', 'otherwise', 'talkative', 'without=operazioni'])('an installation and its work are the same from a server that is %s', async (on) => {
  const rows = async () => {
    await load();
    return db.select(sql`
      SELECT concat_ws('|', id_pratica_art, id_articolo, tipo_rigo, qta, um, importo, cod_deposito, (SELECT group_concat(cod_doc || nr_doc) FROM pratiche_art_doc d WHERE d.id_pratica_art = w.id_pratica_art)) AS row
      FROM pratiche_art w UNION ALL SELECT concat_ws('|', livello, sel, id_pra_imp_r, cod_art, matri) FROM pra_impianti_r
      UNION ALL SELECT concat_ws('|', titolo, num_doc_erp) FROM pra_impianti_rag UNION ALL SELECT concat_ws('|', id_cfg_tab, codice) FROM cfg_tab`);
  };
  const tidy = await rows();
  address.value = serverAddress([on]);
  expect(await rows()).toEqual(tidy);
});

test('a download replaces work, but not what the user has changed', async () => {
  await load();
  const [first, second] = workOf(onServer(), 100_001);
  await db.run(sql`UPDATE pratiche_art SET qta = 5, sn_modificato = 'S', whenlog = 1000 WHERE id_pratica_art IN (${first!.id_pratica_art}, ${second!.id_pratica_art})`);
  await db.run(sql`INSERT INTO pratiche_art (id_articolo, id_pratica_t, qta, sn_modificato, des_art_sost) VALUES (1, -9, 7, 'S', 'of another case')`);
  address.value = serverAddress(['refused=inviaPraticheArt']);
  Object.assign(second!, { qta: 9, whenlog: 2000 });
  workOf(onServer(), 100_001).pop();
  await load();
  expect((await work()).map(({ qta, sn_modificato }) => [qta, sn_modificato])).toEqual([[7, 'S'], [5, 'S'], [5, 'S']]);
});

test('a case that the office gives another installation doesn’t show the parts of the former one without a connection', async () => {
  await load();
  connection.value = 'none';
  expect((await load()).nodes.length).toBeGreaterThan(0);
  connection.value = 'wifi';
  changeCase(onServer(), 100_001, (one) => { one.fields = { ...one.fields, idImp: 99 }; });
  await downloadCases(db, 1, { subjects: false });
  connection.value = 'none';
  await expect(load()).rejects.toThrow(text('mob.Pra_SincImpPraOffline'));
  expect(await work()).toHaveLength(3);
});

test('work on a part that the office has removed can still be found when the server refuses it', async () => {
  await insert(db, 'pratiche_art', [{ id_articolo: 1498, id_pratica_t: 100_001, id_pratica_imp_r: 7, tipo_rigo: 'F', qta: 7, sn_modificato: 'S', note: '#refuse' }]);
  const loaded = await load();
  const part = loaded.nodes.at(-1)!;
  expect([part.id_pra_imp_r, part.nr_pra_art, textsFor(loaded, part)]).toEqual([7, 1, expect.objectContaining({ groups: '', components: text('mob.Pra_EleImpNonTrovato') })]);
});

test('work that is reported while the server answers stays, although it is not in the answer', async () => {
  let isReported = false;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    if (url.includes('getImpiantoByIdPratica') && !isReported) {
      isReported = true;
      await insert(db, 'pratiche_art', [{ id_articolo: 1498, id_pratica_t: 100_001, id_pratica_imp_r: 1_000_010_003, tipo_rigo: 'F', qta: 7, sn_modificato: 'S' }]);
      await idImp_inviaPraticheArt(db, 1);
    }
    return response;
  });
  await load();
  expect((await work()).map(({ qta }) => qta)).toEqual([1, 12, 1, 7]);
});

test('wherever loading breaks off, neither a part nor work is lost or doubled', async () => {
  await load();
  await insert(db, 'pratiche_art', [{ id_articolo: 1498, id_pratica_t: 100_001, tipo_rigo: 'F', qta: 7, sn_modificato: 'S', whenlog: 5 }]);
  await expectToSurvive(db, load, async () => {
    const rows = await db.select<{ row: string }>(sql`SELECT concat_ws(' ', id_articolo, qta) AS row FROM pratiche_art UNION ALL SELECT descr FROM pra_impianti_r ORDER BY row`);
    return rows.map(({ row }) => row);
  });
  expect(workOf(onServer(), 100_001).map(({ qta }) => qta)).toEqual([1, 12, 1, 7]);
});
