import { beforeEach, expect, test, vi } from 'vitest';
import type { RowCause } from '#activities/records.ts';
import { editedRow, newRow, type RowDraft } from '#activities/rules/row.ts';
import { att_salvaAttivitaR } from '#activities/save.ts';
import { att_getDettaglioAttivita } from '#activities/server.ts';
import { all_eliminaAllegatoGenerico, all_modificaAllegatoGenerico } from '#attachments/upload.ts';
import { readCase } from '#cases/detail/read.ts';
import { downloadCases } from '#cases/download/run.ts';
import { idPra_salvaModifichePratica, idPra_salvaNuovaPratica } from '#cases/edit/save-case.ts';
import { idPra_eliminaNotaPra, idPra_salvaNotaPratica } from '#cases/edit/save-note.ts';
import { sendCases } from '#cases/upload/send.ts';
import { idPra_avanzaPratica } from '#cases/workflow/advance.ts';
import { idPra_getNextSteps } from '#cases/workflow/next-steps.ts';
import { syncContacts } from '#contacts/download/contacts.ts';
import type { Person } from '#contacts/person.ts';
import { entryOf } from '#contacts/prospects/rules/entry.ts';
import { idP_salvaProspect } from '#contacts/prospects/save.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { attachmentsOfDocument } from '#documents/attachment-owner.ts';
import { idO_getAllegatiDocumento, idO_inserisciAllegatoDocumento, idO_uploadAllegatoDocumento } from '#documents/attachments.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { idImp_caricaImpiantoPratica } from '#installations/load.ts';
import type { WorkRow } from '#installations/work/rules/work-row.ts';
import { idImp_eliminaRicambio, idImp_salvaRicambio } from '#installations/work/save.ts';
import { inTurn } from '#installations/work/upload.ts';
import { idPla_cancellaEvento, idPla_salvaEvento } from '#planning/edit.ts';
import { idPla_caricaDettaglioPlanning } from '#planning/events.ts';
import { toEdit, type EditedEvent } from '#planning/rules/edit.ts';
import { changesOfEvent } from '#planning/rules/save.ts';
import { readContent } from '#questionnaires/content.ts';
import { qst_syncQuestionariPerDitta } from '#questionnaires/download.ts';
import { pathOf } from '#questionnaires/files.ts';
import { saveCompilation } from '#questionnaires/save.ts';
import { qst_inviaQuestionariCompilatiPratiche } from '#questionnaires/send-waiting.ts';
import { recorded } from '../../backoffice/activities/recorded.ts';
import { casesOf, caseWith, changeCase, startStep } from '../../backoffice/cases/demo.ts';
import { change, idsOf, person } from '../../backoffice/contacts/people.ts';
import { filesOf } from '../../backoffice/documents/files.ts';
import { workOf } from '../../backoffice/installations/demo.ts';
import { eventsOf } from '../../backoffice/planning/events.ts';
import { received } from '../../backoffice/questionnaires/questionnaires.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { answerAlerts } from '../../test/alerts.ts';
import { logIn, newDevice, onServer } from '../../test/log-in.ts';

vi.mock('#ui/stack.ts', () => ({ open: async () => {}, show: () => {} })); // an event can open screens, which need a page

let db: Database;
/** A device that has the address book, the cases, the questionnaires and a document. */
let ready: Uint8Array | undefined;

beforeEach(async () => {
  if (!ready) {
    db = await newDevice();
    await syncContacts(db, 1);
    await downloadCases(db, 1, { subjects: false });
    await qst_syncQuestionariPerDitta(db, 1);
    await insert(db, 'documenti', [{ id_app: document.id_app!, id_ditta: 1, id_mrv: DOCUMENT, id_doc_erp: '', cod_doc: 'ORD', nr_doc_web: 7 }]);
    ready = await db.export();
  }
  answerAlerts();
  await db.import(ready);
  await logIn(db);
  company.value = { ...company.value, id: 1, settings: { id_utente: '7' } };
  forms = {};
});

/** One kind of record. What it says is a single word. */
interface Kind {
  /** The call whose answer gets lost. */
  readonly call: string;
  /** The user writes the record, or changes it. */
  write(content: string): Promise<unknown>;
  remove?(): Promise<unknown>;
  officeWrites?(content: string): unknown;
  officeRemoves?(): unknown;
  /** Sends what waits. Some records are sent at once, when the user saves them. */
  send?(): Promise<unknown>;
  /** Downloads what has changed since a time, or everything. */
  download?(since?: number): Promise<unknown>;
  /** What these records say on the device. Some are only on the server. */
  here?(): Promise<string[]>;
  there(): string[];
}

const texts = async (query: Query): Promise<string[]> => (await db.select<{ text: string }>(query)).map(({ text }) => text);
const words = ['Before', 'Mine', 'Later', 'Office'];

const VAT = '07643520567';
const prospects = (): string[] => [...idsOf(onServer(), 'P').keys()].filter((id) => person(onServer(), 'P', id)!.iva === VAT);

const CASE = 100_001;
const cases = { send: () => sendCases(db, 1), download: (since?: number) => downloadCases(db, 1, { since, subjects: false }) };
const opened = async () => (await readCase(db, CASE))!;
const changeThere = (change: Parameters<typeof changeCase>[2]): void => changeCase(onServer(), CASE, change);
const stepsThere = () => caseWith(onServer(), CASE)!.steps;

const workHere = (): Promise<PraticheArtRow[]> => db.select(sql`SELECT * FROM pratiche_art WHERE id_pratica_t = ${CASE} AND id_articolo = 1001`);
const workThere = () => workOf(onServer(), CASE);

/** The forms that stay open until the server has answered. */
let forms: { event?: EditedEvent; row?: RowDraft } = {};
const TODAY = new Date().setHours(0, 0, 0, 0);
const eventThere = () => [...eventsOf(onServer()).values()].filter(({ titolo }) => words.includes(titolo));

/** A new event, or the one that exists as its form begins with it. */
async function openEvent(): Promise<EditedEvent> {
  const [known] = eventThere();
  const start = { dtIni: TODAY, orario: 'I', cod_tipo: 'L', cod_pianif: 'C', id_caus: 2, id_anag: '104', tp_anag: 'S', utenti: [{ id_ute_eve: '7' }] } as const;
  if (!known) return { ...start, config: {}, attempts: {} };
  const event = toEdit(await idPla_caricaDettaglioPlanning(db, { idEve: known.id, ditta: 1 }), {});
  return { ...event, changes: changesOfEvent(event) };
}

const ACTIVITY = 2;
const rowsThere = () => recorded(onServer().uuid).rows.filter(({ id_att_t, note }) => id_att_t === ACTIVITY && note);

/** The same for a row of an activity. */
async function openRow(): Promise<RowDraft> {
  for (const row of recorded(onServer().uuid).rows) row.dt_stop ??= row.dt_ini; // nothing else runs
  const [known] = await att_getDettaglioAttivita(db, ACTIVITY).then((rows) => rows.filter(({ note }) => note));
  if (known) return editedRow(known, {}, Date.now());
  const row = newRow({ id_cau_r: 1 } as RowCause, TODAY, Date.now());
  return { ...row, times: { ...row.times, start: 480, end: 540, duration: 60 } };
}

const QUESTIONNAIRE = 1003;

/** Fills in a questionnaire, or changes it. */
async function fillIn(note: string): Promise<number> {
  const [known] = await db.select<{ id: number }>(sql`SELECT id_quest_compila AS id FROM quest_compila`);
  const { questionnaire, questions, draft } = await readContent(db, QUESTIONNAIRE, known?.id);
  const answers = Object.fromEntries(questions.map(({ id_domanda, scelte: [choice] }) => [id_domanda, { choice: choice!.id_scelta, note: '1' }]));
  return saveCompilation(db, { questionnaire, questions, draft: { ...draft, answers, note }, id: known?.id, caseId: CASE });
}
const questionnaires = { send: () => qst_inviaQuestionariCompilatiPratiche(db, 1), download: () => qst_syncQuestionariPerDitta(db, 1) };

const DOCUMENT = 901;
const document = { id_app: 1, id_ditta: 1, cod_doc: 'ORD' } as DocumentHeader;
const attachments = () => attachmentsOfDocument(db, document);
const filesThere = () => filesOf(onServer(), DOCUMENT);

const kinds: Readonly<Record<string, Kind>> = {
  prospect: {
    call: 'putSogg',
    async write(rag_soc_1) {
      const [changed] = await db.select<Person>(sql`SELECT * FROM vsg_anasog WHERE piva = ${VAT}`);
      await idP_salvaProspect(db, { entry: { ...entryOf(changed), piva: VAT, provincia: 'ITMI', rag_soc_1 }, changed });
    },
    async send() {
      for (const { id } of await db.select<{ id: number }>(sql`SELECT id_qel AS id FROM anasog WHERE modificato = 1`)) await idP_spedisciProspectToMrv(db, id);
    },
    download: (since) => syncContacts(db, 1, since),
    officeWrites: (fn) => { change(onServer(), 'P', prospects()[0]!, { fields: { fn } }); },
    officeRemoves: () => { change(onServer(), 'P', prospects()[0]!, { gone: true }); },
    here: () => texts(sql`SELECT rag_soc_1 AS text FROM anasog WHERE piva = ${VAT}`),
    there: () => prospects().map((id) => String(person(onServer(), 'P', id)!.fn)),
  },
  case: {
    ...cases,
    call: 'creaPratica',
    async write(titolo) {
      const [known] = await db.select<{ key: number }>(sql`SELECT id_pra_t_app AS key FROM pratiche_t WHERE titolo = 'Mine'`);
      await (known ? idPra_salvaModifichePratica(db, known.key, { titolo }) : idPra_salvaNuovaPratica(db, { tipo: 'S', titolo, id_soggetto: '104' }));
    },
    here: () => texts(sql`SELECT titolo AS text FROM pratiche_t WHERE titolo IN ('Mine', 'Later')`),
    there: () => casesOf(onServer()).map(({ fields }) => fields.titolo!).filter((title) => words.includes(title)),
  },
  'head of a case': {
    ...cases,
    call: 'modificaTestaPratica',
    write: async (titolo) => idPra_salvaModifichePratica(db, (await opened()).head.id_pra_t_app, { titolo }),
    officeWrites: (titolo) => { changeThere((one) => { one.fields = { ...one.fields, titolo }; }); },
    here: async () => [(await opened()).head.titolo!],
    there: () => [caseWith(onServer(), CASE)!.fields.titolo!],
  },
  step: {
    ...cases,
    call: 'getSyncPratiche',
    async write(note) {
      const { head, step } = await opened();
      const { links: [link] } = await idPra_getNextSteps(db, head, step!, false);
      await idPra_avanzaPratica(db, { head, active: step!, online: false, link: link!, note });
    },
    officeWrites: (note) => { changeThere((one) => { startStep(onServer(), one, { idWkR: one.steps.at(-1)!.idWkR, note }); }); },
    here: async () => [(await opened()).step!.note!],
    there: () => stepsThere().map(({ note }) => note).filter((note, _, all) => note === all.at(-1)),
  },
  note: {
    ...cases,
    call: 'syncNotaPra',
    async write(note) {
      const { step, notes } = await opened();
      await idPra_salvaNotaPratica(db, step!, { note, pubblica: 'S' }, notes[0]);
    },
    async remove() {
      const { step, notes } = await opened();
      await idPra_eliminaNotaPra(db, notes[0]!, step!);
    },
    officeWrites: (note) => { changeThere(({ steps }) => { Object.assign(steps.at(-1)!.praNote[0]!, { note, dt_ins: Date.now() }); }); },
    officeRemoves: () => { changeThere(({ steps }) => { steps.at(-1)!.praNote = []; }); },
    here: async () => (await opened()).notes.map(({ note }) => note!),
    there: () => stepsThere().flatMap(({ praNote }) => praNote.map(({ note }) => note)),
  },
  'row of work': {
    call: 'inviaPraticheArt',
    async write(note) {
      const [known] = await workHere();
      const row = { id_pratica_art_app: null, id_pratica_t: CASE, id_pratica_imp_r: 1_000_010_003, tipo_rigo: 'R', qta: 2, sn_garanzia: 'N', ...known, article: { id_articolo: '1001' }, note };
      await idImp_salvaRicambio(db, (await opened()).head, row as WorkRow);
      await inTurn(async () => {});
    },
    async remove() {
      await idImp_eliminaRicambio(db, (await opened()).head, (await workHere())[0] as unknown as WorkRow);
      await inTurn(async () => {});
    },
    download: async () => idImp_caricaImpiantoPratica(db, (await opened()).head),
    officeWrites: (note) => { workThere()[3] = { ...workThere()[3]!, note, whenlog: Date.now() }; },
    officeRemoves: () => { workThere().splice(3, 1); },
    here: async () => (await workHere()).map(({ note }) => note!),
    there: () => workThere().slice(3).map(({ note }) => note as string),
  },
  event: {
    call: 'setEvento',
    async write(titolo) {
      forms.event = { ...forms.event ?? await openEvent(), titolo };
      await idPla_salvaEvento(db, forms.event);
      delete forms.event;
    },
    remove: () => idPla_cancellaEvento(db, { config: {}, id_eve: eventThere()[0]!.id, dtIni: TODAY }),
    officeWrites: (titolo) => { eventsOf(onServer()).set(eventThere()[0]!.id, { ...eventThere()[0]!, titolo }); },
    officeRemoves: () => { eventsOf(onServer()).delete(eventThere()[0]!.id); },
    there: () => eventThere().map(({ titolo }) => titolo),
  },
  'row of an activity': {
    call: 'creaAttivitaR',
    async write(note) {
      forms.row = { ...forms.row ?? await openRow(), note };
      await att_salvaAttivitaR(db, { id_att_t: ACTIVITY, dt_ini: TODAY }, forms.row);
      delete forms.row;
    },
    officeWrites: (note) => { Object.assign(rowsThere()[0]!, { note }); },
    there: () => rowsThere().map(({ note }) => note!),
  },
  questionnaire: {
    ...questionnaires,
    call: 'compilaQuestionario',
    write: fillIn,
    here: () => texts(sql`SELECT note AS text FROM quest_compila`),
    there: () => received(onServer()).map(({ note }) => note!),
  },
  'attachment of a questionnaire': {
    ...questionnaires,
    call: 'uploadAllegatoQuestionario',
    async write(nome_file) {
      const row = { id_quest_compila: await fillIn(''), id_tipo_allegato: 61, nome_file, inviato: 'N' };
      await dataFolder.write(pathOf(row), 'photo');
      await insert(db, 'quest_compila_all', [row]);
    },
    here: () => texts(sql`SELECT nome_file AS text FROM quest_compila_all WHERE inviato = 'S'`),
    there: () => received(onServer()).flatMap(({ files }) => files.map(({ name }) => name)),
  },
  'attachment of a document': {
    call: 'uploadAllegatoDocumento',
    async write(descrizione) {
      const [known] = await attachments().known!();
      await (known ? attachments().describe!(known, descrizione)
        : idO_inserisciAllegatoDocumento(db, document.id_app!, [{ nome: 'photo.jpg', content: new Blob(['photo']), id_tipo_allegato: 3, descrizione, mime_type: 'image/jpeg' }]));
    },
    remove: async () => attachments().remove!((await attachments().known!())[0]!),
    officeWrites: (descrizione) => all_modificaAllegatoGenerico(db, 'documents', 1, { id_allegato: filesThere()[0]!.id_allegato, nome: 'photo.jpg', descrizione }),
    officeRemoves: () => all_eliminaAllegatoGenerico(db, 'documents', 1, filesThere()[0]!.id_allegato),
    send: () => idO_uploadAllegatoDocumento(db, document.id_app!),
    download: () => idO_getAllegatiDocumento(db, document.id_app!),
    here: () => texts(sql`SELECT descrizione AS text FROM documenti_all`),
    there: () => filesThere().map(({ desc }) => desc),
  },
};

type Happening = 'the user changes it' | 'the user sends a change without an answer' | 'the user deletes it' | 'the office changes it' | 'the office deletes it' | 'everything is downloaded';

const happenings: Readonly<Record<Happening, readonly [keyof Kind, content?: string]>> = {
  'the user changes it': ['write', 'Later'], 'the user sends a change without an answer': ['write', 'Later'], 'the user deletes it': ['remove'],
  'the office changes it': ['officeWrites', 'Office'], 'the office deletes it': ['officeRemoves'], 'everything is downloaded': ['download'],
};

/** What can happen before the next synchronisation, and what the record says in the end: that of whoever changed it last. */
const meanwhile: readonly (readonly [happenings: readonly Happening[], end: string | undefined])[] = [
  [[], 'Mine'],
  [['the user changes it'], 'Later'],
  [['the user deletes it'], undefined],
  [['the office changes it'], 'Office'],
  [['the office changes it', 'the user changes it'], 'Later'],
  [['the office deletes it'], undefined],
  [['the user sends a change without an answer', 'the office changes it'], 'Office'],
  [['everything is downloaded'], 'Mine'],
  [['everything is downloaded', 'the user changes it'], 'Later'],
  [['the user changes it', 'everything is downloaded'], 'Later'],
];

/** What can't happen, and what nobody can find out afterwards. */
const leftOut = [
  /^new head of a case/, /^changed (case|step|questionnaire|attachment of a questionnaire)/, // there are none, or they have another kind
  /attachment of a questionnaire.* the user changes it/, // it can't be changed once it may have arrived
  /^new .* the office deletes it/, // or has it never come?
  /^new event, the office changes it, the user/, // only its title tells it from another one at the same time
  /^new step, the office changes it, the user/, // the office has already taken the case further
  /^new row of work, the user sends a change without/, // the server tells its id only when it takes a row
  /^new attachment of a document, the user sends a change without/, // the server doesn't say which file it has
];

const situations = Object.entries(kinds).flatMap(([name, kind]) => (['new', 'changed'] as const).flatMap((state) => meanwhile
  .filter(([all]) => all.every((one) => kind[happenings[one][0]]))
  .map(([all, end]) => [[`${state} ${name}`, ...all].join(', '), { kind, state, all, end }] as const)))
  .filter(([what]) => !leftOut.some((pattern) => pattern.test(what)));

const pause = (): Promise<void> => new Promise((resolve) => { setTimeout(resolve, 2); }); // so that nobody does something in the same millisecond

test.each(situations)('after a lost answer both sides are the same again: %s', async (_, { kind, state, all, end }) => {
  const synchronise = async (): Promise<void> => {
    await kind.send?.();
    await kind.download?.(Date.now() - 60_000);
  };
  if (state === 'changed') {
    await kind.write('Before');
    await synchronise();
    await pause();
  }
  const sendWithoutAnswer = async (content: string): Promise<void> => {
    address.value = serverAddress([`lost=${kind.call}`]);
    await kind.write(content).then(kind.send).catch(() => {});
    address.value = serverAddress();
  };
  await sendWithoutAnswer('Mine');
  expect(kind.there()).toEqual(['Mine']);
  for (const one of all) {
    await pause();
    const [what, content] = happenings[one];
    await (one === 'the user sends a change without an answer' ? sendWithoutAnswer(content!) : (kind[what] as (content?: string) => unknown)(content));
  }
  await pause();
  for (let i = 0; i < 2; i++) await synchronise();
  const content = end ? [end] : [];
  expect({ here: await kind.here?.(), there: kind.there() }).toEqual({ here: kind.here && content, there: content });
});
