import { beforeEach, expect, test } from 'vitest';
import type { Database } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { caseWith } from '../../../backoffice/cases/demo.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import type { CaseDraft } from '../case.ts';
import { sendCase } from '../upload/send.ts';
import { assigneeOf, checkDraft, withAssignee, withTemplate } from './rules/draft.ts';
import { idPra_salvaModifichePratica, idPra_salvaNuovaPratica } from './save-case.ts';
import { idPra_getPratichePrecompilate } from './templates.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
});

const remark = { note_incaricato: 'Chiamare prima', pubblica_nota: 'S' } as const;

test.each<[template: string, entries: CaseDraft, head: object, step: object]>([
  ['Guasto', { ...remark, in_carico: 1, id_utente_inc: 3, rag_soc_ute_grp_inc: 'Conti' }, { titolo: 'Guasto', tipo: 'S', prior: '2' }, { idUteInc: 3, note: 'Chiamare prima', pubb: 'S' }],
  ['Guasto', { ...remark, in_carico: 2, id_utente_inc: null, id_gruppo_inc: 2, priorita: 4 }, { prior: '4' }, { idUteInc: null, idGrupLav: 2, note: 'Chiamare prima' }],
  ['Manutenzione impianto', { id_impianto_t: 1041 }, { tipo: 'M', idImp: 1041 }, { idUteInc: 7 }],
  ['Risorsa', {}, { tipo: 'R', idRiso: 1 }, { idUteInc: 7 }],
  ['Assistenza', remark, { idWk: 11 }, { idWkR: 100, idUteInc: 7, note: '' }], // the workflow leaves no place for a note
])('a case from the template %s with the entries %j is stored, and arrives as it is', async (name, entries, head, step) => {
  const template = (await idPra_getPratichePrecompilate(db)).find(({ nome_precompilata }) => nome_precompilata === name)!;
  const id = await idPra_salvaNuovaPratica(db, { ...template, ...entries, id_soggetto: '104' });
  expect(id).toBe(-1);
  expect(await idPra_salvaNuovaPratica(db, { ...template, id_soggetto: '104' })).toBe(-2);
  const { fields, steps } = caseWith(onServer(), await sendCase(db, id))!;
  expect([fields, steps]).toMatchObject([{ ...head, idSogg: '104' }, [step]]);
});

test.each(['M', 'G', 'U'] as const)('the choice %s of a new case stays, although nobody is chosen yet', (kind) => {
  expect(assigneeOf(withAssignee({}, { kind }, { id: 7, name: 'Rossi Anna' })).kind).toBe(kind);
});

test('a case needs a template, which leaves what was entered before', async () => {
  const entered = { titolo: 'Porta bloccata', descrizione: 'Al terzo piano', id_prospect: null, id_soggetto: '104', tipo_anag: 'S', rag_soc_sog_prosp: 'Cantù' };
  const templates = await idPra_getPratichePrecompilate(db);
  expect(() => checkDraft(entered, {})).toThrow('Precompilata mancante');
  const [fault, other] = ['Guasto', 'Manutenzione impianto'].map((name) => templates.find(({ nome_precompilata }) => nome_precompilata === name)!);
  const draft = withTemplate(entered, fault!);
  expect(draft).toMatchObject({ ...entered, titolo: 'Guasto', tipo: 'S' });
  checkDraft(draft, {});
  expect(withTemplate(draft, other!)).toEqual(other);
});

test('a case without a type is refused, and nothing of it stays', async () => {
  await expect(idPra_salvaNuovaPratica(db, { titolo: 'Senza tipo', id_soggetto: '104' })).rejects.toThrow(/^Impossibile salvare la pratica \(/);
  expect(await db.select(sql`SELECT 1 FROM pratiche_t UNION ALL SELECT 1 FROM pratiche_r`)).toEqual([]);
});

test('a change to the head is noted once for each field, but not for a case that the server does not have yet', async () => {
  const log = () => db.select(sql`SELECT id_pra_t_app AS key, tipo_dato AS field FROM pratiche_t_log`);
  const known = await sendCase(db, await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Una', id_soggetto: '104' }));
  const own = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Due', id_soggetto: '104' });
  const keyOf = async (id: number) => (await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`))[0]!.id_pra_t_app;
  await idPra_salvaModifichePratica(db, await keyOf(own), { titolo: 'Tre' });
  await idPra_salvaModifichePratica(db, await keyOf(known), {});
  expect(await log()).toEqual([]);
  for (const priorita of ['3', '4']) await idPra_salvaModifichePratica(db, await keyOf(known), { priorita });
  expect(await log()).toEqual([{ key: await keyOf(known), field: 'priorita' }]);
  await expect(idPra_salvaModifichePratica(db, 999, { titolo: 'Persa' })).rejects.toThrow(/^Pratica non trovata$/);
});
