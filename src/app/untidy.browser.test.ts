import { expect, test } from 'vitest';
import { readCase } from '#cases/detail/read.ts';
import { idPra_salvaNuovaPratica } from '#cases/edit/save-case.ts';
import { sendCases } from '#cases/upload/send.ts';
import { bought, euros, sale } from '#contracts/rules/price/sample.ts';
import { loadContract } from '#contracts/saved/load.ts';
import { idContHlv_salvaContratto } from '#contracts/saved/save.ts';
import { documentOf } from '#contracts/sending/document.ts';
import { putContract } from '#contracts/sending/post.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { downloadAgain } from '#documents/exchange/download.ts';
import { sendDocument } from '#documents/exchange/send-one.ts';
import { idO_apriDocInCorso } from '#documents/open.ts';
import { idPla_salvaEvento, withPlaces } from '#planning/edit.ts';
import { idPla_caricaDettaglioPlanning, idPla_caricaPlanning } from '#planning/events.ts';
import { readContent } from '#questionnaires/content.ts';
import { saveCompilation } from '#questionnaires/save.ts';
import { qst_inviaQuestionarioCompilato } from '#questionnaires/send.ts';
import { idS_eseguiAziendeSyncAll } from '#sync/run.ts';
import { serverAddress, type Switch } from '../../backoffice/switches.ts';
import { newDevice } from '../../test/log-in.ts';
import { writeOrder } from '../../test/orders.ts';

/** Times differ in each run. */
const times = ['whenlog', 'dt_sync', 'dt_syncro', 'last_update', 'whenlog_img'];
/** What is left out means the same as what is empty. */
const plain = (value: unknown): unknown => (['', 0, 'N'].includes(value as string) ? null : value);

/** All rows by their tables, without times and the ids that the device gives. The settings have the number of the device in them. */
async function content(db: Database): Promise<Record<string, string[]>> {
  const tables = await db.select<{ name: string; key: string | null }>(sql`
    SELECT t.name, (SELECT c.name FROM pragma_table_info(t.name) c WHERE pk = 1 AND t.sql LIKE '%AUTOINCREMENT%') AS key FROM sqlite_schema t
    WHERE type = 'table' AND t.name NOT LIKE 'sqlite%' AND t.name <> 'cfg_prop'`);
  return Object.fromEntries(await Promise.all(tables.map(async ({ name, key }) => {
    const rows = await db.select<object>({ text: `SELECT * FROM ${name}`, params: [] });
    const comparable = rows.map((row) => Object.entries(row).filter(([column]) => column !== key && !times.includes(column)).map(([column, value]) => [column, plain(value)]));
    return [name, comparable.map((row) => JSON.stringify(row)).toSorted()];
  })));
}

/** Each writes something, sends it, and opens it again. */
const jobs: Readonly<Record<string, (db: Database) => Promise<unknown>>> = {
  async order(db) {
    const id = await writeOrder(db, '');
    await sendDocument(db, id, true);
    await downloadAgain(db, await db.select(sql`SELECT * FROM documenti WHERE id_app = ${id}`));
    const { id_mrv, tot_imp, id_sogg } = (await idO_apriDocInCorso(db, { id }))!;
    return { isSent: !!id_mrv, tot_imp, id_sogg };
  },
  async case(db) {
    await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Aperta qui', id_soggetto: '104', id_utente_inc: 7 });
    await sendCases(db, 1);
    const [{ id }] = await db.select<{ id: number }>(sql`SELECT id_pratica_t AS id FROM pratiche_t WHERE titolo = 'Aperta qui'`) as [{ id: number }];
    const { head, step } = (await readCase(db, id))!;
    return { isSent: id > 0, titolo: head.titolo, id_soggetto: head.id_soggetto, stato: step!.stato };
  },
  async event(db) {
    const dtIni = new Date(new Date().getFullYear() + 2, 0, 1, 4).getTime(); // nothing else is there yet
    const event = await withPlaces(db, { config: {}, titolo: 'Sopralluogo', orario: 'D', cod_pianif: 'C', cod_tipo: 'P', dtIni, dtFin: dtIni + 3_600_000 });
    await idPla_salvaEvento(db, { ...event, utenti: [event.config.utente!] });
    const { events } = await idPla_caricaPlanning(db, { calendar: null, first: dtIni });
    const { titolo, dtFin, utenti } = await idPla_caricaDettaglioPlanning(db, events.find((event) => event.titolo === 'Sopralluogo')!);
    return { titolo, minutes: (dtFin! - dtIni) / 60_000, utenti };
  },
  async questionnaire(db) {
    const { questionnaire, questions, attribute, draft } = await readContent(db, 1001);
    const answers = Object.fromEntries(questions.map(({ id_domanda, scelte }) => [id_domanda, { choice: scelte[0]!.id_scelta, note: '12,5' }]));
    const id = await saveCompilation(db, { questionnaire, questions, draft: { ...draft, answers }, attribute: attribute && { id_attr_cfg: 81, tipo_dato: 'A', values: [{ id_cfg_tab: 810, valore: 'IMP1' }] } });
    await qst_inviaQuestionarioCompilato(db, id);
    const [{ isSent }] = await db.select<{ isSent: number }>(sql`SELECT id_comp_mrv IS NOT NULL AS isSent FROM quest_compila WHERE id_quest_compila = ${id}`) as [{ isSent: number }];
    return { isSent, answers: (await readContent(db, 1001, id)).draft.answers };
  },
  async contract(db) {
    await settaAziendaDefault(db, 3);
    const [quota] = await db.select<{ id_articolo: string }>(sql`SELECT id_articolo FROM per_hlv_holval ORDER BY CAST(id_articolo AS INTEGER) LIMIT 1`);
    const { id_app } = await idContHlv_salvaContratto(db, sale([bought(10_000, { ...quota, qta: euros(1) })], [], {
      operazione: 'VEN', hotel: 'H1', dt_ord: Date.now(), cod_pag: 'R3', tot_imp: euros(10_000), id_intest: '104', tp_intest: 'S', id_sogfat: '104', step: 10,
      righePag: [{ dscadmilli: Date.now(), iscad: euros(10_000), cod_tp_pag: 'BN', cod_tp_pag_orig: 'BN' }],
    }));
    const remark = await putContract(db, id_app!, documentOf(await loadContract(db, id_app!), { notes: '', completion: {} as never, files: [{ name: 'CV1.pdf', content: '' }] }));
    const { stato, tot_imp, intestatario, des_operazione } = await loadContract(db, id_app!);
    return { remark, stato, tot_imp, intestatario, des_operazione };
  },
};

/** What the stored data and the jobs are like with such a server. */
async function withServer(...on: Switch[]): Promise<{ readonly stored: Record<string, string[]>; readonly done: Record<string, unknown> }> {
  const db = await newDevice();
  address.value = serverAddress(on);
  await idS_eseguiAziendeSyncAll(db, [1, 2, 3]);
  const [stored, done] = [await content(db), {} as Record<string, unknown>];
  await settaAziendaDefault(db, 1);
  for (const [name, job] of Object.entries(jobs)) done[name] = await job(db);
  return { stored, done };
}

let tidy: ReturnType<typeof withServer> | undefined;

test.each([
  ['leaves out what is empty', 'bare'],
  ['sends 0 for what is not set', 'zeros'],
  ['sends numbers as texts, and texts as numbers', 'otherwise'],
  ['sends broken records, some twice, and members that nobody knows', 'talkative'],
] as const)('a server that %s is as good as a tidy one', async (_, on) => {
  const expected = await (tidy ??= withServer());
  const { stored, done } = await withServer(on);
  for (const table of Object.keys(expected.stored)) expect([table, stored[table]]).toEqual([table, expected.stored[table]]);
  expect(done).toEqual(expected.done);
});
