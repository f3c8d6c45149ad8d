import { beforeEach, expect, test, vi } from 'vitest';
import { idO_preparaListiniPerInsArt } from '#articles/buyer.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { idOrd_updateDataSync } from '#core/last-sync.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { change, person } from '../../../backoffice/contacts/people.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { correctPerson } from '../correct.ts';
import { currentKey } from '../current-key.ts';
import { syncContacts } from '../download/contacts.ts';
import { datiSog, idRubr_inizializzaCardDetail, infoComm } from '../opened.ts';
import { recentPeople, remember } from '../recent.ts';
import { removePeople } from '../remove.ts';
import { storePeople } from '../store.ts';
import { idExt_caricaInfoComSogPerId, type SubjectData } from '../subject.ts';
import { syncedAt } from '../synced.ts';
import { removeProspect } from './remove.ts';
import { entryOf, type ProspectEntry } from './rules/entry.ts';
import { idP_salvaProspect } from './save.ts';
import { idP_spedisciProspectToMrv } from './send.ts';

const reference = {
  ids: '104', infocom: { idsgg: '104', cdp: 'RB60', ddp: 'RiBa 60 gg', blocco: 'S' },
  listini: [{ prog: 1, idl: '3', dati: { idl: '3', cod: 'L3', des: 'Installatori' } }],
};

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
});

const save = (entry: Partial<ProspectEntry> = {}, draft = {}) =>
  idP_salvaProspect(db, { entry: { ...entryOf(), rag_soc_1: 'Bianchi Srl', provincia: 'ITMI', ...entry }, ...draft });
const stored = (id: number) => idExt_caricaInfoComSogPerId(db, id, 'P');

/** Opens a prospect in the address book. */
async function choose(id: number): Promise<SubjectData> {
  await idRubr_inizializzaCardDetail(db, (await stored(id)).subject);
  return datiSog.value!;
}

const prospects = () => db.select(sql`SELECT id_qel, tipo, id_sogg, rag_soc_1, modificato FROM anasog ORDER BY id`);

/** Adds a document, a case and a contract for a prospect, also in another company. */
async function nameIt(prospect: number): Promise<void> {
  await db.run(sql`
    CREATE TABLE contratti_hlv (id_ditta INT, id_intest VARCHAR(10), tp_intest VARCHAR(1), id_sogfat VARCHAR(10), tp_sogfat VARCHAR(1), stato VARCHAR(1))`);
  for (const ditta of [1, 2]) {
    await db.run(sql`INSERT INTO documenti (id_ditta, id_prosp) VALUES (${ditta}, ${prospect})`);
    await db.run(sql`
      INSERT INTO pratiche_t (id_pratica_t, dt_apertura, tipo, numero, id_ditta, id_prospect, tipo_anag) VALUES (-1, 0, 'A', '---', ${ditta}, ${prospect}, 'P')`);
    await db.run(sql`INSERT INTO contratti_hlv VALUES (${ditta}, ${String(prospect)}, 'P', ${String(prospect)}, 'S', NULL)`);
  }
}

const named = async (ditta = 1) => ({
  ...(await db.select<object>(sql`SELECT id_prosp, id_sogg FROM documenti WHERE id_ditta = ${ditta}`))[0],
  ...(await db.select<object>(sql`SELECT id_prospect, id_soggetto, tipo_anag FROM pratiche_t WHERE id_ditta = ${ditta}`))[0],
  ...(await db.select<object>(sql`SELECT id_intest, tp_intest, id_sogfat FROM contratti_hlv WHERE id_ditta = ${ditta}`))[0],
});

test('a new prospect has the terms and price lists of its reference customer, but not the dispute', async () => {
  const prospect = await save({ rag_soc_1: 'Neri Srl' }, { reference });
  const changed = await choose(prospect);
  expect(datiSog.value).toMatchObject({ tipo: 'P', rag_soc_ric: 'NERI SRL', modificato: 1, attivo_sn: 'S', id_az_mrv: 1 });
  expect(infoComm.value).toMatchObject({ idsgg: '104', cdp: 'RB60', blocco: 'N', listini: [{ codlis: 'Installatori' }] });

  expect(await save({ rag_soc_1: 'Neri SpA' }, { changed, reference: null })).toBe(prospect);
  expect(await prospects()).toMatchObject([{ rag_soc_1: 'Neri SpA' }]);
  expect([datiSog.value?.rag_soc_1, infoComm.value?.idsgg]).toEqual(['Neri SpA', undefined]);
});

test('a customer of the address book keeps its price lists when a prospect gets its terms', async () => {
  await storePeople(db, [{ ti: 'S', ids: '104', lis: [{ prg: 1, idl: '4' }] }], 1); // since the reference customers were downloaded it has another list
  await save({}, { reference });
  expect(await db.select(sql`SELECT id_listino FROM sog_listini WHERE id_soggetto = '104'`)).toEqual([{ id_listino: '4' }]);
});

test('a prospect of another country can have a VAT number of that country', async () => {
  await save({ nazione: 'AT', piva: 'ATU12345678' });
  expect(await db.select(sql`SELECT piva FROM anasog`)).toEqual([{ piva: 'ATU12345678' }]);
});

test('the id of a prospect is never used again', async () => {
  const first = await save();
  await removeProspect(db, (await stored(first)).subject);
  expect(first).toBeLessThan(0);
  expect(await save()).toBeLessThan(first);
});

test.each<[entry: Partial<ProspectEntry>, refusal: string]>([
  [{ piva: '12345678901' }, text('mob.Rub_ivaError3')],
  [{ cod_fisc: 'ABC' }, text('mob.Rub_codFiscError')],
  [{ iban: 'IT00' }, text('mob.Rub_ibanError')],
  [{ piva: '07643520567' }, text('mob.G_ProspOSoggDupl')],
  [{ cod_fisc: 'rssmra85t10a562s' }, text('mob.G_ProspOSoggDupl')],
])('%j is refused', async (entry, refusal) => {
  await db.run(sql`INSERT INTO anasog (rag_soc_1, tipo, id_az_mrv, piva, cod_fisc) VALUES ('Known', 'S', 2, '07643520567', 'RSSMRA85T10A562S')`);
  await db.run(sql`INSERT INTO anasog (rag_soc_1, tipo, id_az_mrv, piva, cod_fisc) VALUES ('Without codes', 'S', 2, '', '')`);
  await expect(save(entry)).rejects.toThrow(refusal);
  expect(await prospects()).toHaveLength(2);
});

test('a prospect is added on the server once, even after a lost answer, and its documents follow it', async () => {
  await logIn(db, 'lost=putSogg');
  const before = await save({}, { reference });
  await choose(before);
  await nameIt(before);
  await expect(idP_spedisciProspectToMrv(db, before)).rejects.toThrow('INSPROSP');
  expect(await prospects()).toMatchObject([{ id_qel: before, modificato: 1 }]);

  // meanwhile the address book brings it
  await db.run(sql`INSERT INTO anasog (rag_soc_1, tipo, id_az_mrv, id_qel) VALUES ('Bianchi Srl', 'P', 1, 900)`);
  address.value = serverAddress();
  expect(await idP_spedisciProspectToMrv(db, before)).toEqual({ tipo: 'P', id: 900 });
  expect(await prospects()).toEqual([{ id_qel: 900, tipo: 'P', id_sogg: null, rag_soc_1: 'Bianchi Srl', modificato: 0 }]);
  expect(datiSog.value?.id_qel).toBe(900);
  expect(infoComm.value?.cdp).toBe('RB60');
  expect(await named()).toEqual({
    id_prosp: 900, id_sogg: null, id_prospect: 900, id_soggetto: null, tipo_anag: 'P', id_intest: '900', tp_intest: 'P', id_sogfat: String(before),
  });
  expect(await named(2)).toMatchObject({ id_prosp: before, id_prospect: before, id_intest: String(before) });
  expect(person(onServer(), 'P', '900')).toMatchObject({ fn: 'Bianchi Srl', idsrd: '104' });
});

test.each<[changed: string, expected: object]>([
  ['nothing', { rag_soc_1: 'From the back office', modificato: 0 }],
  ['the name', { rag_soc_1: 'From the device', modificato: 1 }],
  ['the town, in a contract', { rag_soc_1: 'Bianchi Srl', localita: 'Lucca', modificato: 1 }],
])('after a lost answer the address book recognises a prospect of which the user has changed %s', async (changed, expected) => {
  await logIn(db, 'lost=putSogg');
  const before = await save({ piva: '07643520567' }, { reference });
  await nameIt(before);
  await expect(idP_spedisciProspectToMrv(db, before)).rejects.toThrow('INSPROSP');
  address.value = serverAddress();
  change(onServer(), 'P', '900', { fields: { fn: 'From the back office' } });
  const opened = await choose(before);
  const { id, whenlog } = opened;
  if (changed !== 'nothing') vi.spyOn(Date, 'now').mockReturnValueOnce(whenlog! + 1);
  if (changed === 'the town, in a contract') await correctPerson(db, id, { localita: 'Lucca' });
  if (changed === 'the name') {
    await save({ piva: '07643520567', rag_soc_1: 'From the device' }, { changed: opened });
    address.value = serverAddress(['missing']);
    await idP_spedisciProspectToMrv(db, before).catch(() => {}); // never arrives
    address.value = serverAddress();
  }
  company.value = { ...company.value, id: 2 }; // the user has chosen another company
  await syncContacts(db, 1);
  expect(await db.select(sql`SELECT * FROM anasog WHERE piva = '07643520567'`)).toMatchObject([{ id, id_qel: 900, ...expected }]);
  expect([datiSog.value!.id_qel, await named()]).toMatchObject([900, { id_prosp: 900 }]);
});

test('what the user changes while a prospect is being sent is still to be sent, but not the rest; sending it twice at once keeps it', async () => {
  await logIn(db);
  const id = await save();
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (url, init) => {
    const response = await answer(new Request(url as string, init));
    change(onServer(), 'P', '900', { fields: { ci: 'Pisa' } });
    const { subject } = await stored(id);
    vi.spyOn(Date, 'now').mockReturnValueOnce(subject.whenlog! + 1);
    await save({ rag_soc_1: 'Verdi Srl' }, { changed: subject });
    return response;
  });
  expect(await Promise.all([idP_spedisciProspectToMrv(db, id), idP_spedisciProspectToMrv(db, id)])).toEqual([{ tipo: 'P', id: 900 }, { tipo: 'P', id: 900 }]);
  expect(await prospects()).toMatchObject([{ id_qel: 900, rag_soc_1: 'Verdi Srl', modificato: 0 }]);
  expect(person(onServer(), 'P', '900')).toMatchObject({ fn: 'Verdi Srl', ci: 'Pisa' });
});

test('a prospect that a synchronisation recognises while it is being sent stays, and keeps its terms', async () => {
  await logIn(db);
  const id = await save({}, { reference });
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (url, init) => {
    const response = await answer(new Request(url as string, init));
    await syncContacts(db, 1);
    return response;
  });
  await idP_spedisciProspectToMrv(db, id);
  expect(await db.select(sql`SELECT id_qel, modificato FROM anasog WHERE rag_soc_1 = 'Bianchi Srl'`)).toEqual([{ id_qel: 900, modificato: 0 }]);
  expect((await stored(900)).terms).toMatchObject({ idsgg: '104' });
});

test.each([
  ['although the office has changed one of the same fields', { rag_soc_1: 'Verdi Srl', tel: '333' }, undefined, { fn: 'Verdi Srl' }],
  ['if it is only that of the terms', {}, reference, { idsrd: '104' }],
])('a change that never reached the server is still sent, %s', async (_, entry, reference, expected) => {
  await logIn(db);
  const { id } = await idP_spedisciProspectToMrv(db, await save());
  await save(entry, { changed: (await stored(Number(id))).subject, reference });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if ((url as string).endsWith('putSogg')) throw new TypeError('Failed to fetch');
    return answer(new Request(url as string, init));
  });
  await expect(idP_spedisciProspectToMrv(db, Number(id))).rejects.toThrow('INSPROSP');
  vi.restoreAllMocks();
  change(onServer(), 'P', '900', { fields: { op: '02 1' } });
  await syncContacts(db, 1);
  await idP_spedisciProspectToMrv(db, Number(id));
  expect(person(onServer(), 'P', '900')).toMatchObject(expected);
});

interface Work {
  /** Changes the prospect in its form. */
  enter(entry: Partial<ProspectEntry>, reference?: { ids: string } | null): Promise<unknown>;
  /** Sends the prospect. With a switch this may fail. */
  send(...on: Switch[]): Promise<unknown>;
  /** Changes the prospect on the server. */
  correct(fields: Readonly<Record<string, unknown>>): void;
}

test.each<[order: string, history: (work: Work) => Promise<unknown>, expected: object]>([
  ['the phone number, and the user the town after a lost answer', async ({ enter, send, correct }) => {
    await send();
    await enter({ tel: '02 1' });
    await send('lost=putSogg');
    correct({ op: '06 2' });
    await enter({ localita: 'Lucca' });
  }, { op: '06 2', ci: 'Lucca' }],
  ['the town and the terms after a lost answer, and the user then chooses other terms', async ({ enter, send, correct }) => {
    await send('lost=putSogg');
    correct({ ci: 'Pisa', idsrd: '110' });
    await enter({ tel: '02 1' }, reference);
  }, { op: '02 1', ci: 'Pisa', idsrd: '104' }],
  ['the terms before a second answer is lost', async ({ enter, send, correct }) => {
    await send('lost=putSogg');
    correct({ idsrd: '104' });
    for (const tel of ['02 1', '02 2']) {
      await enter({ tel });
      await send('lost=putSogg');
    }
    await enter({ localita: 'Lucca' });
  }, { op: '02 2', ci: 'Lucca', idsrd: '104' }],
  ['the town before the line drops while the app asks for it', async ({ enter, send, correct }) => {
    await send('lost=putSogg');
    correct({ ci: 'Pisa' });
    await enter({ tel: '02 1' });
    await send('lost=syncRubrica');
  }, { op: '02 1', ci: 'Pisa' }],
  ['the phone number that the user has changed and set back', async ({ enter, send, correct }) => {
    await enter({ tel: '02 1' });
    await send();
    for (const tel of ['02 2', '02 1']) await enter({ tel, localita: 'Lucca' });
    correct({ op: '06 1' });
    await send('refused=putSogg');
    correct({ op: '06 2' });
  }, { op: '06 2', ci: 'Lucca' }],
  ['the phone number that the user has set back after a lost answer', async ({ enter, send, correct }) => {
    await enter({ tel: '02 1' });
    await send();
    await enter({ tel: '02 2' });
    await send('lost=putSogg');
    await enter({ tel: '02 1' });
    correct({ ci: 'Pisa' });
  }, { op: '02 1', ci: 'Pisa' }],
  ['the town of a prospect whose new terms the user has taken away after a lost answer', async ({ enter, send, correct }) => {
    await enter({ tel: '02 1' });
    await send();
    await enter({}, reference);
    await send('lost=putSogg');
    await enter({}, null);
    correct({ ci: 'Pisa' });
  }, { op: '02 1', ci: 'Pisa', idsrd: '' }],
])('what the last one has entered stays when the office corrects %s', async (_, history, expected) => {
  await logIn(db);
  const prospect = await save();
  const now = async () => (await stored(Number(currentKey({ tipo: 'P', id: prospect }).id))).subject;
  const send = (...on: Switch[]) => {
    address.value = serverAddress(on);
    return idP_spedisciProspectToMrv(db, prospect).catch(() => {});
  };
  await history({
    send,
    async enter(entry, reference) {
      const changed = await now();
      vi.spyOn(Date, 'now').mockReturnValueOnce(changed.whenlog! + 1);
      await save({ ...entryOf(changed), ...entry }, { changed, reference });
    },
    correct: (fields) => change(onServer(), 'P', '900', { fields }),
  });
  await send();
  expect(person(onServer(), 'P', '900')).toMatchObject(expected);
  await syncContacts(db, 1);
  const { tel: op, localita: ci, modificato } = await now();
  expect({ ...expected, op, ci, modificato }).toEqual({ op: '', ...expected, modificato: 0 });
});

test('a prospect that is saved without a change does not wait to be sent', async () => {
  await logIn(db);
  const { id } = await idP_spedisciProspectToMrv(db, await save());
  const changed = (await stored(Number(id))).subject;
  await save(entryOf(changed), { changed });
  expect((await stored(Number(id))).subject.modificato).toBe(0);
});

test.each<[where: string, before: 'sent' | 'sent without an answer' | 'downloaded', change: (prospect: SubjectData) => Promise<unknown>]>([
  ['in its form', 'sent', (changed) => idP_salvaProspect(db, { entry: { ...entryOf(changed), tel: '02 1' }, changed })],
  ['in its form', 'sent without an answer', (changed) => idP_salvaProspect(db, { entry: { ...entryOf(changed), tel: '02 1' }, changed })],
  ['in a contract', 'downloaded', ({ id, indirizzo, email }) => correctPerson(db, id, { tel: '02 1', indirizzo, email })],
])('what the office has changed of a prospect stays when a change made %s is sent; before it was %s', async (_, before, changeHere) => {
  await logIn(db, ...(before === 'sent without an answer' ? ['lost=putSogg'] as const : []));
  const iban = 'IT60X0542811101000000123456';
  const first = await save({ email: 'a@bianchi.it', iban }, { reference });
  const { id } = await idP_spedisciProspectToMrv(db, first).catch(() => ({ id: first }));
  address.value = serverAddress();
  if (before === 'downloaded') await syncContacts(db, 1);
  const { subject } = await stored(Number(id));
  vi.spyOn(Date, 'now').mockReturnValueOnce(subject.whenlog! + 1);
  await changeHere(subject);
  change(onServer(), 'P', '900', { fields: { fn: 'Bianchi SpA', em: 'b@bianchi.it', op: '06 2', iban: undefined, idsrd: '110' } });
  await idP_spedisciProspectToMrv(db, Number(id));
  expect(person(onServer(), 'P', '900')).toMatchObject({ fn: 'Bianchi SpA', em: 'b@bianchi.it', op: '02 1', iban: before === 'downloaded' ? '' : iban, idsrd: '110' });
  expect((await stored(900)).subject).toMatchObject({ rag_soc_ric: 'BIANCHI SPA', email: 'b@bianchi.it', tel: '02 1', modificato: 0 });
});

test('a change of a prospect leaves what the office has changed while the form was open, and a VAT number that could not be entered here', async () => {
  await logIn(db);
  const id = await save({ localita: 'Lucca' });
  await db.run(sql`UPDATE anasog SET piva = 'CHE-1'`);
  const changed = (await stored(id)).subject;
  await db.run(sql`UPDATE anasog SET localita = 'Pisa', rag_soc_1 = 'Bianchi SpA'`);
  await save({ localita: 'Lucca', piva: 'CHE-1', email: 'info@bianchi.it' }, { changed });
  expect(await db.select(sql`SELECT rag_soc_1, rag_soc_ric, localita, email FROM anasog`)).toEqual([
    { rag_soc_1: 'Bianchi SpA', rag_soc_ric: 'BIANCHI SPA', localita: 'Pisa', email: 'info@bianchi.it' }]);
});

test.each(['before', 'after'])('no address is half the user’s and half the office’s if the office moves a prospect %s he corrects its street', async (order) => {
  await logIn(db);
  const { id } = await idP_spedisciProspectToMrv(db, await save({ indirizzo: 'Via Roma 1', localita: 'Lucca' }));
  const changed = (await stored(Number(id))).subject;
  const move = () => change(onServer(), 'P', '900', { fields: { ind: 'Via Po 5', ci: 'Pisa' } });
  if (order === 'before') {
    move();
    await syncContacts(db, 1);
  }
  await idP_salvaProspect(db, { entry: { ...entryOf(changed), indirizzo: 'Via Roma 11' }, changed });
  if (order === 'after') move();
  await idP_spedisciProspectToMrv(db, Number(id));
  expect([person(onServer(), 'P', '900'), (await stored(900)).subject]).toMatchObject([{ ind: 'Via Roma 11', ci: 'Lucca' }, { indirizzo: 'Via Roma 11', localita: 'Lucca' }]);
});

test('a prospect that the server refuses to tell of after a lost answer does not stop the address book', async () => {
  await logIn(db, 'lost=putSogg');
  const before = await save();
  await expect(idP_spedisciProspectToMrv(db, before)).rejects.toThrow('INSPROSP');
  address.value = serverAddress();
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) =>
    ((init.body as string | undefined)?.includes('puntuale') ? Response.json({ anagvis: { errmsg: 'Richiesta rifiutata' } }) : answer(new Request(url, init))));
  await syncContacts(db, 1);
  expect(await db.select(sql`SELECT count(*) > 100 AS many FROM anasog`)).toEqual([{ many: 1 }]);
  expect(await db.select(sql`SELECT id_qel FROM anasog WHERE id_qel < 0`)).toEqual([{ id_qel: before }]);
});

test('a prospect that is sent again after a lost answer takes nothing from the copy on the server', async () => {
  await logIn(db, 'lost=putSogg');
  const before = await save();
  await expect(idP_spedisciProspectToMrv(db, before)).rejects.toThrow('INSPROSP');
  address.value = serverAddress();
  change(onServer(), 'P', '900', { fields: { fn: 'From the back office' } });
  expect(await idP_spedisciProspectToMrv(db, before)).toEqual({ tipo: 'P', id: 900 });
  expect([person(onServer(), 'P', '900')!.fn, (await stored(900)).subject.rag_soc_1]).toEqual(['From the back office', 'From the back office']);
});

test('a prospect that the back office knows as a customer becomes that customer, and stays it if its form was still open', async () => {
  await logIn(db);
  const before = await save({ piva: person(onServer(), 'S', '104')!.iva as string }, { reference });
  const opened = await choose(before);
  await nameIt(before);
  const now = { tipo: 'S', id: '104' };
  expect(await idP_spedisciProspectToMrv(db, before)).toEqual(now);
  expect(datiSog.value).toMatchObject({ tipo: 'S', id_sogg: '104', cod_sog: '000104', id_qel: 0, modificato: 0, provincia: 'BO' });
  expect(await named()).toMatchObject({ id_prosp: null, id_sogg: '104', id_prospect: null, id_soggetto: '104', tipo_anag: 'S', id_intest: '104', tp_intest: 'S' });
  expect(await db.select(sql`SELECT id_sogg, idProsp FROM info_com`)).toEqual([{ id_sogg: 104, idProsp: null }]); // its own terms
  await expect(save({ rag_soc_1: 'Changed' }, { changed: opened })).rejects.toThrow(text('mob.G_ErrSogNonInAnag'));
  expect((await prospects())[0]).toMatchObject({ tipo: 'S', id_sogg: '104', rag_soc_1: 'Idraulica Cantù' });
});

test.each([['has not', { tel: '333', modificato: 0 }], ['has', { tel: '02 2', modificato: 1 }]])(
  'a prospect that a colleague has written down too can still be changed, and the server makes one of both; the user %s changed the other', async (change, expected) => {
    await logIn(db);
    const piva = '07643520567';
    const mine = await save({ piva });
    await storePeople(db, [{ ti: 'P', idc: 950, fn: 'Bianchi', iva: piva, op: '02 1' }], 1);
    await nameIt(mine);
    await save({ piva, tel: '333' }, { changed: (await stored(mine)).subject });
    const { subject: his } = await stored(950);
    if (change === 'has') await save({ ...entryOf(his), tel: '02 2' }, { changed: his });
    await choose(950);
    vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json({ redoc: { idmrv: 950 } }));
    await idP_spedisciProspectToMrv(db, mine);
    expect(await db.select(sql`SELECT id, id_qel, tel, modificato FROM anasog`)).toEqual([{ id: datiSog.value!.id, id_qel: 950, ...expected }]);
    expect(await named()).toMatchObject({ id_prosp: 950, id_prospect: 950, id_intest: '950' });
  });

test('when a prospect becomes a customer, its contact persons and its place among those opened last follow', async () => {
  await logIn(db, 'lost=syncRubrica'); // otherwise the customer would come with those that the server has
  const [first, second] = [await save(), await save({ piva: person(onServer(), 'S', '104')!.iva as string })];
  await storePeople(db, [{ ti: 'C', idc: 1, fn: 'Zoe', mi: second }, { ti: 'C', idc: 2, fn: 'Ada', mi: first }], 1);
  for (const prospect of [second, first]) remember((await stored(prospect)).subject);
  await idP_spedisciProspectToMrv(db, second);
  await idP_spedisciProspectToMrv(db, first);
  expect(await db.select(sql`SELECT manager_id_json, manager_id_json_sog FROM anasog WHERE tipo = 'C' ORDER BY id_qel`)).toEqual([
    { manager_id_json: 0, manager_id_json_sog: '104' }, { manager_id_json: 901, manager_id_json_sog: '0' },
  ]);
  expect(await recentPeople(db).page(0, 10)).toMatchObject([{ tipo: 'P', id_qel: 901 }, { tipo: 'S', id_sogg: '104', provincia: 'MI' }]);
});

test.each([['at once', 'putSogg'], ['after the next download if the connection breaks', 'syncRubrica']])(
  'a prospect that becomes the customer of a colleague has its name, terms and price lists %s; its payments are not known yet', async (when, last) => {
    await logIn(db);
    await syncContacts(db, 1);
    await idOrd_updateDataSync(db, 1, '_SURF', Date.now());
    await removePeople(db, 1, 'S', ['105']); // the user could not see it until now
    const prospect = await save();
    vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json({ redoc: { idsogg: '105' } }));
    if (last === 'syncRubrica') address.value = serverAddress(['lost=syncRubrica']);
    await idP_spedisciProspectToMrv(db, prospect);
    address.value = serverAddress();
    if (when !== 'at once') await syncContacts(db, 1, Date.now());
    const { subject, terms } = await idExt_caricaInfoComSogPerId(db, '105', 'S');
    expect([subject, terms]).toMatchObject([{ rag_soc_1: 'Colorificio Bonfiglioli' }, { idsgg: '105', listini: [{ progr: 1 }, { progr: 2 }] }]);
    expect(await syncedAt(db, subject, '_SURF')).toBe(0);
  });

test('if the connection breaks when a prospect has become a customer, his orders have the terms and prices as before until his own come', async () => {
  await logIn(db);
  const prospect = await save({}, { reference: { ...reference, infocom: { ...reference.infocom, sogivid: '102', sr1: '7' } } });
  const forOrders = async (kind: 'S' | 'P', id: string | number) => {
    const party = await idExt_caricaInfoComSogPerId(db, id, kind);
    const { customer: _, ...buyer } = await idO_preparaListiniPerInsArt(db, party);
    return { buyer, cdp: party.terms.cdp, sr1: party.terms.sr1 };
  };
  const before = await forOrders('P', prospect);
  expect(before).toMatchObject({ buyer: { vat: '102', list: '3' }, cdp: 'RB60', sr1: '7' });
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json({ redoc: { idsogg: '9105' } }));
  address.value = serverAddress(['lost=syncRubrica']);
  await idP_spedisciProspectToMrv(db, prospect);
  expect(await forOrders('S', '9105')).toEqual(before);
  address.value = serverAddress();
  change(onServer(), 'S', '9105', { fields: { ids: '9105', fn: 'Bianchi', lis: [{ prg: 1, idl: '6' }] }, terms: { cdp: 'NEW', sogivid: '', sr1: '' } });
  await syncContacts(db, 1, Date.now());
  expect(await forOrders('S', '9105')).toMatchObject({ buyer: { vat: null, list: '6' }, cdp: 'NEW' });
});

test('a prospect that becomes a customer of the address book is not there twice', async () => {
  await logIn(db);
  await db.run(sql`INSERT INTO anasog (rag_soc_1, tipo, id_az_mrv, id_sogg) VALUES ('Known', 'S', 1, '104')`);
  await idP_spedisciProspectToMrv(db, await save({ piva: person(onServer(), 'S', '104')!.iva as string }));
  expect(await db.select(sql`SELECT id_sogg FROM anasog WHERE tipo <> 'C'`)).toEqual([{ id_sogg: '104' }]);
});

test.each<[reply: object, reason: string]>([
  [{ errmsg_noauth: 'Not for you' }, 'Not for you'],
  [{ errmsg: 'Out of order' }, '200 - Out of order'],
  [{ idmrv: 0, idsogg: '' }, 'NO_RESP'],
])('the answer %j is a failure, and the prospect stays unsent', async (reply, reason) => {
  await logIn(db);
  const prospect = await save();
  vi.stubGlobal('fetch', async () => Response.json({ redoc: reply }));
  await expect(idP_spedisciProspectToMrv(db, prospect)).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( ${reason} )`);
  expect(await prospects()).toMatchObject([{ id_qel: prospect, modificato: 1 }]);
});

test.each(['documenti', 'pratiche_t', 'contratti_hlv'])('a prospect with a row in %s is not deleted', async (table) => {
  const prospect = await save();
  await nameIt(prospect);
  for (const other of ['documenti', 'pratiche_t', 'contratti_hlv']) if (other !== table) await db.run({ text: `DELETE FROM ${other}`, params: [] });
  const { subject } = await stored(prospect);
  await expect(removeProspect(db, subject)).rejects.toThrow(text('mob.Rubr_ImpCancProspDocContr'));
  await db.run({ text: `DELETE FROM ${table} WHERE id_ditta = 1`, params: [] });
  await removeProspect(db, subject);
  expect(await prospects()).toEqual([]);
});

test('a prospect that was sent while its form was open is not deleted either, as long as it has documents', async () => {
  await logIn(db);
  const subject = await choose(await save());
  await nameIt(subject.id_qel!);
  await idP_spedisciProspectToMrv(db, subject.id_qel!);
  await expect(removeProspect(db, subject)).rejects.toThrow(text('mob.Rubr_ImpCancProspDocContr'));
  for (const table of ['documenti', 'pratiche_t', 'contratti_hlv']) await db.run({ text: `DELETE FROM ${table}`, params: [] });
  await removeProspect(db, subject);
  expect([await prospects(), datiSog.value]).toEqual([[], null]);
});
