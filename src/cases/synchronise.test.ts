import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { syncCompanyArea } from '#core/area.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { currentSeason } from '#installations/work/season.ts';
import { answer } from '../../backoffice/answer.ts';
import { caseIds, casesOf, caseWith } from '../../backoffice/cases/demo.ts';
import { serverAddress, type Switch } from '../../backoffice/switches.ts';
import { logIn, newDevice, onServer } from '../../test/log-in.ts';
import { readCase } from './detail/read.ts';
import { idPra_salvaModifichePratica, idPra_salvaNuovaPratica } from './edit/save-case.ts';
import { idPra_salvaNotaPratica } from './edit/save-note.ts';
import { idPra_syncPratiche } from './synchronise.ts';
import { idPra_avanzaPratica } from './workflow/advance.ts';
import { idPra_getNextSteps } from './workflow/next-steps.ts';


let db: Database;
/** A device on which a technician has worked for a day without a connection. */
let worked: Uint8Array | undefined;

const synchronise = (company = 1): Promise<void> =>
  syncCompanyArea(db, { code: '_PRCR', run: (db, company, since) => idPra_syncPratiche(db, company, { since, subjects: false }) }, company);

async function advance(id: number, title: string): Promise<void> {
  const { head, step } = (await readCase(db, id))!;
  const { links } = await idPra_getNextSteps(db, head, step!, false);
  await idPra_avanzaPratica(db, { head, active: step!, online: false, link: links.find(({ titolo_r }) => titolo_r === title)! });
}
const write = async (id: number, note: string): Promise<void> => idPra_salvaNotaPratica(db, (await readCase(db, id))!.step!, { note, pubblica: 'N' });

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  if (worked) return;
  db = await newDevice();
  await synchronise(2);
  await synchronise();
  await write(100_001, 'Prima del passo');
  await advance(100_001, 'Intervento');
  await write(100_001, 'Sul posto');
  await advance(100_001, 'Verifica in ufficio');
  await idPra_salvaModifichePratica(db, (await readCase(db, 100_002))!.head.id_pra_t_app, { titolo: 'Titolo corretto' });
  await write(100_005, 'Solo una nota');
  await insert(db, 'pratiche_art', [{ id_pratica_t: 100_009, id_articolo: 5, qta: 2, tipo_rigo: 'R', sn_modificato: 'S', sn_garanzia: 'N', whenlog: 1, data_operazione: 1 }]);
  await db.run(sql`UPDATE pratiche_t SET letta = 1766448000000 WHERE id_pratica_t = 100004`);
  await insert(db, 'cfg_doc_accordi', [{ id_cfg_doc_accordi: 10, id_ditta: 2, cod_doc_erp: 'CM' }]); // a rule of the first company has this id, too
  await write(await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Aperta dal tecnico', id_soggetto: '104' }), 'Sulla nuova');
  worked = await db.export();
});

/** The work of that day, as the server has it and as the device shows it. */
async function outcome(): Promise<object> {
  const [who, other] = [onServer(), onServer(2)];
  const cases = casesOf(who);
  const added = cases.filter(({ fields }) => fields.titolo === 'Aperta dal tecnico');
  const notes = (steps: readonly { readonly praNote: readonly { readonly note: string }[] }[]): string[] => steps.flatMap(({ praNote }) => praNote.map(({ note }) => note));
  return {
    there: [
      cases.length, caseIds(other).length, caseWith(who, 100_001)!.steps.map(({ titWf }) => titWf), notes(caseWith(who, 100_001)!.steps).sort(), caseWith(who, 100_002)!.fields.titolo,
      notes(caseWith(who, 100_005)!.steps).filter((note) => note === 'Solo una nota').length, added.map(({ steps }) => notes(steps)),
    ],
    here: await db.select(sql`
      SELECT (SELECT json_group_array(n) FROM (SELECT count(*) AS n FROM pratiche_t GROUP BY id_ditta)) AS cases, (SELECT count(*) FROM pratiche_t WHERE id_pratica_t < 0) AS new,
        (SELECT count(*) FROM pratiche_t_log) AS edits, (SELECT count(*) FROM pratiche_note WHERE tp_mod <> '') AS notes, (SELECT count(*) FROM pratiche_r WHERE id_pratiche_r IS NULL) AS steps,
        (SELECT json_group_array(json_array(id_pratica_art > 0, sn_modificato)) FROM pratiche_art) AS work, (SELECT count(*) FROM pratiche_t WHERE letta > 1) AS marks,
      (SELECT json_group_array(cls1) FROM (SELECT cls1 FROM cfg_doc_accordi ORDER BY id_ditta, id_cfg_doc_accordi)) AS agreements`),
  };
}
const complete = {
  there: [46, 7, ['Presa in carico', 'Intervento', 'Verifica in ufficio'], ['Prima del passo', 'Sul posto'], 'Titolo corretto', 1, [['Sulla nuova']]],
  here: [{ cases: '[46,7]', new: 0, edits: 0, notes: 0, steps: 0, work: '[[1,"N"]]', marks: 0, agreements: '[110,null,null]' }],
};

/** What can happen to a request or its answer. */
const troubles: Readonly<Record<string, (request: Request) => Promise<Response>>> = {
  'no network': async () => { throw new TypeError('Failed to fetch'); },
  'a lost answer': async (request) => { await answer(request); throw new TypeError('Failed to fetch'); },
  'half an answer': async (request) => new Response((await (await answer(request)).text()).slice(0, -9)),
  'a refusal': async (request) => answer(new Request(request.url.replace('/server/', '/server/refused/'), request)),
  'an unknown call': async () => new Response(null, { status: 404 }),
};

test.each(Object.keys(troubles))('%s at any call of a synchronisation loses, doubles and moves nothing, and the next one completes it', async (trouble) => {
  let calls = Infinity;
  for (let broken = 0; broken <= calls; broken++) { // at first none is
    await db.import(worked!);
    await logIn(db);
    let call = 0;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => (++call === broken ? troubles[trouble]!(new Request(url, init)) : answer(new Request(url, init))));
    await synchronise().catch(() => {});
    if (broken === 0) calls = call;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => answer(new Request(url, init)));
    await synchronise();
    expect({ broken, ...await outcome() }).toEqual({ broken, ...complete });
  }
  expect(calls).toBeGreaterThan(8);
});

test.each<Switch>(['bare', 'otherwise', 'talkative'])('with the switch %s of the server a synchronisation loses nothing either, and each note keeps its step', async (on) => {
  await db.import(worked!);
  await logIn(db);
  address.value = serverAddress([on]);
  await synchronise();
  expect(await outcome()).toEqual(complete);
  expect((await readCase(db, 100_005))!.notes).toHaveLength(46);
});

test.each([503, 0])('the customer of a case that the server could not deliver (%i) comes with the next synchronisation, although the case has not changed', async (status) => {
  db = await newDevice();
  const customers = async (): Promise<number> => (await db.select(sql`SELECT id FROM anasog WHERE id_az_mrv = 2 AND tipo = 'S' AND id_sogg IN (SELECT id_soggetto FROM pratiche_t)`)).length;
  const whole = (): Promise<void> => syncCompanyArea(db, { code: '_PRCR', run: (db, company, since) => idPra_syncPratiche(db, company, { since }) }, 2);
  let isFirst = true;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (!isFirst || !url.endsWith('syncRubrica')) return answer(new Request(url, init));
    isFirst = false;
    if (status) return new Response(null, { status });
    throw new TypeError('Failed to fetch');
  });
  await whole();
  const before = await customers();
  await whole();
  const after = await customers();
  await db.run(sql`UPDATE pratiche_t SET last_update = 0`); // everything comes again
  await whole();
  expect([before < after, after]).toEqual([true, await customers()]);
});

test('who reports work gets the seasons that its prices need with the cases, also at the turn of the year', async () => {
  db = await newDevice();
  await expect(currentSeason(1)).rejects.toThrow(text('mob.Pra_ImpCaricareEsercizio'));
  await synchronise();
  expect(await currentSeason(1)).toBe(String(new Date().getFullYear()));
});
