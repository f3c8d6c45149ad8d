import { beforeEach, expect, test } from 'vitest';
import { big, rounded } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert, insertOne, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import { answerAlerts } from '../../../test/alerts.ts';
import { idO_controlliPreInvioDoc } from './checks.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
  await insert(db, 'articoli', [{ id_articolo: '1001', id_az_mrv: 2 }]);
  await insert(db, 'info_com', [{ id_sogg: 104, id_ditta: 2, blocco_contenzioso: 'S' }]);
});

const zero = rounded(big(0));
const good = { id_ditta: 2, id_sogg: '105', cod_doc: 'ORD', tot_imp: rounded(big(10)) };

/** An order of the company that is not the current one, with a row unless there is no article. */
async function order(header: NewRow<'documenti'>, article: string | null = '1001'): Promise<number> {
  const id = await insertOne(db, 'documenti', { ...good, ...header });
  if (article) await insert(db, 'documenti_r', [{ id_testa_app: id, id_articolo: article }]);
  return id;
}

type Settings = Parameters<typeof replaceSettings>[1];
const confirm = (): string => ` (${text('mob.Doc_RichiestaConferma')})`;

test.each<[what: string, settings: Settings, header: NewRow<'documenti'>, article: string | null, reason?: TextKey, canBeConfirmed?: true]>([
  ['nothing', {}, {}, '1001'],
  ['a total of 0', {}, { tot_imp: zero }, '1001', 'mob.Doc_ImpInviareDocTotZero', true],
  ['nothing if it was confirmed before its answer got lost', {}, { tot_imp: zero, tentato_invio: 'S' }, '1001'],
  ['no total, which the company forbids', { TOT0: 'N' }, { tot_imp: null }, '1001', 'mob.Doc_ImpInviareDocTotZero'],
  ['nothing if it allows this', { TOT0: 'S' }, { tot_imp: zero }, '1001'],
  ['missing rows', { TOT0: 'S' }, { tot_imp: zero }, null, 'mob.Doc_DocSenzaRigheAlert'],
  ['an article that is not on the device', {}, {}, '1002', 'mob.G_DocConArticoliNonInAnag'],
  ['an error when the server received it', {}, { err_trasf_mrv: 'R' }, '1001', 'mob.Doc_NonInviabilePerErr'],
  ['a dispute with the customer', { CKCON: 'V' }, { id_sogg: '104' }, '1001', 'mob.Doc_SoggBloccato4ContenNoCont', true],
  ['nothing if a dispute only blocks new orders', { CKCON: 'B' }, { id_sogg: '104' }, '1001'],
  ['payments that were never downloaded', { GGBLO: '10' }, {}, '1001', 'mob.Doc_ScadNoSyncInvioBloccato'],
  ['nothing if it is for a prospect', { GGBLO: '10', CKCON: 'V' }, { id_sogg: null, id_prosp: 71 }, '1001'],
])('what speaks against sending an order: %s', async (_, settings, header, article, reason, canBeConfirmed) => {
  await replaceSettings(db, settings, 2);
  const [id, other] = [await order(header, article), await order({ id_sogg: null, id_prosp: 71 })];
  const { ready, errors } = await idO_controlliPreInvioDoc(db, [id, other], false);
  const expected = reason && text(reason) + (canBeConfirmed ? confirm() : '');
  expect([ready, errors.get(id)]).toEqual([reason ? [other] : [id, other], expected]);
  const [stored] = await db.select<{ flag: string | null }>(sql`SELECT err_trasf_mrv AS flag FROM documenti WHERE id_app = ${id}`);
  expect(stored!.flag).toBe(header.err_trasf_mrv ?? (reason ? 'S' : null));
  expect(await idExt_readFileJson(`Ordini/Errori/${id}_mrv.json`).catch(() => undefined)).toEqual(expected && { errore: { testo: expected } });
});

test('a document that the ERP has is never sent again, and that is no error', async () => {
  const [open, erp] = [await order({}), await order({ id_doc_erp: 'E9' })];
  expect(await idO_controlliPreInvioDoc(db, [open, erp], false)).toEqual({ ready: [open], errors: new Map() });
});

test('who sends an order that a download has deleted meanwhile is told so', async () => {
  const id = await order({});
  await db.run(sql`DELETE FROM documenti`);
  await expect(idO_controlliPreInvioDoc(db, [id], true)).rejects.toThrow(text('mob.Doc_DocNonRiconosciuto'));
});

test('rows that the total leaves out, because their VAT code is gone, have to be confirmed', async () => {
  const id = await order({});
  await db.run(sql`UPDATE documenti_r SET id_iva = '99', cod_art = 'A1'`);
  expect((await idO_controlliPreInvioDoc(db, [id], false)).errors.get(id)).toBe(`${text('mob.Doc_RowsWithoutVat')}: A1${confirm()}`);
});

test('a document needs an attachment of each type that is mandatory for it', async () => {
  const type = { area_allegato: 'DOCUM', sn_obbligatorio: 'S' };
  await insert(db, 'allegato_tipo', [{ ...type, id_tipo_allegato: 3, filtro: 'OC,ORD' }, { ...type, id_tipo_allegato: 4, filtro: 'OC, FT' }]);
  const id = await order({});
  await replaceSettings(db, { ALLEDOC: 'N' }, 2); // the user can't attach anything
  expect((await idO_controlliPreInvioDoc(db, [id], true)).ready).toEqual([id]);
  await replaceSettings(db, { ALLEDOC: 'S' }, 2);
  await expect(idO_controlliPreInvioDoc(db, [id], true)).rejects.toThrow(text('mob.Doc_AllObblMancanti'));
  await insert(db, 'documenti_all', [{ id_doc_testa: id, id_tipo_allegato: 3 }]);
  expect((await idO_controlliPreInvioDoc(db, [id], true)).ready).toEqual([id]);
});

test.each([['yes', 1], ['no', 0]])('the user is asked about a single order, and answers %s', async (role, ready) => {
  const asked = answerAlerts(role);
  const checked = await idO_controlliPreInvioDoc(db, [await order({ tot_imp: zero })], true);
  expect([checked.ready.length, checked.errors.size, asked.mock.lastCall![0]!.message]).toEqual([ready, 0, text('mob.Doc_TotaleDocZeroConfirm')]);
});

test('the user is not asked about an order that can not be sent anyway', async () => {
  const asked = answerAlerts('yes');
  await expect(idO_controlliPreInvioDoc(db, [await order({ tot_imp: zero }, null)], true)).rejects.toThrow(text('mob.Doc_DocSenzaRigheAlert'));
  expect(asked).not.toHaveBeenCalled();
});
