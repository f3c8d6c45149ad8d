// The cases of the demo companies. Each device has its own copy, which its user changes.
import { nextId, perDevice, Refusal, type Size, type Who } from '../call.ts';
import { contactsOf, person } from '../contacts/people.ts';
import { DAY, today } from '../days.ts';
import { Random } from '../random.ts';
import type { Case, Note, Step } from './case.ts';
import { oddCases } from './odd.ts';
import { workflowOf } from './workflow.ts';

const count: Readonly<Record<Size, number>> = { small: 45, large: 3000 };
/** The second company is always small. */
const countOf = ({ company, size }: Who): number => (company === 1 ? count[size] : 7);
const firstId = (company: number): number => company * 100_000 + 1;

const known = perDevice(() => new Map<number, Case>());

/** A case by its id, to be read or changed. */
export function caseWith(who: Who, id: number): Case | undefined {
  const number = id - firstId(who.company);
  const isFromStart = number >= 0 && number < countOf(who);
  const found = known(who.uuid).get(id) ?? (isFromStart ? make(who, id, number) : undefined);
  if (found) known(who.uuid).set(id, found);
  return found?.gone ? undefined : found;
}

/** The ids of all cases that the user may see. */
export function caseIds(who: Who): number[] {
  const fromStart = Array.from({ length: countOf(who) }, (_, number) => firstId(who.company) + number);
  const later = [...known(who.uuid).values()].filter(({ company }) => company === who.company).map(({ id }) => id);
  return [...new Set([...fromStart, ...later])].filter((id) => !known(who.uuid).get(id)?.gone);
}

/** All cases that the user may see. */
export const casesOf = (who: Who): Case[] => caseIds(who).map((id) => caseWith(who, id)!);

/** The case that a call is about. */
export function wantedCase(who: Who, id: number | string): Case {
  const one = caseWith(who, Number(id));
  if (!one) throw new Refusal('Pratica non trovata');
  return one;
}

/** Changes a case in the back office: `changeCase(who, 100001, (one) => { one.fields = { ...one.fields, titolo: 'Nuovo' }; })`. */
export function changeCase(who: Who, id: number, change: (one: Case) => void): void {
  const one = wantedCase(who, id);
  change(one);
  one.changed = Date.now();
}

/** A sales document by its id on the server. */
interface Linked { readonly id: number; readonly erp?: string | undefined; readonly code: string; readonly number: string | number; readonly date: number }

/** Links a sales document to its case, once. Later it can get an ERP id. */
export const linkDocument = (who: Who, id: number, { id: server, erp, code, number, date }: Linked): void => changeCase(who, id, (one) => {
  const others = (one.fields.documenti ?? []).filter(({ id_doc_mrv }) => id_doc_mrv !== server);
  const document = { id_pra_doc: server, id_doc_mrv: server, id_doc_erp: erp, cod_doc: code, num_doc: String(number), rag_soc: one.fields.rif ?? '', data_doc: date };
  one.fields = { ...one.fields, documenti: [...others, document] };
});

/** Adds a case, and returns it. */
export function addCase(who: Who, fields: Case['fields']): Case {
  const id = nextId(who, `cases of ${who.company}`, firstId(who.company) + 50_000);
  const added: Case = { id, company: who.company, changed: Date.now(), fields: { ...fields, num: numberOf(id) }, steps: [] };
  known(who.uuid).set(id, added);
  return added;
}

/** The user of the app. */
export const ME = 7;
export const groups = ['Squadra Nord', 'Squadra Sud'].map((name, i) => ({ id: i + 1, name }));
export const userName = (who: Who, id: number): string => {
  const { fn, ln } = person(who, 'U', String(id)) as { fn: string; ln: string };
  return `${ln} ${fn}`;
};

/** Starts another step, and closes the one before. */
export function startStep(who: Who, one: Case, { user, group, ...own }: Partial<Step> & { readonly user?: number | null; readonly group?: number | null }): Step {
  const progres = (one.steps.at(-1)?.progres ?? 0) + 1;
  for (const step of one.steps) step.statoR = 'C';
  const step: Step = {
    idR: one.id * 1000 + progres, progres, dtIncar: Date.now(), note: '', pubb: 'N', idWkR: null, titWf: '', descLinkWf: '', statoR: 'A', praNote: [], ...own,
    idUteInc: user ?? null, descUteInc: user ? userName(who, user) : '',
    idGrupLav: group ?? null, descGrupLav: groups.find(({ id }) => id === group)?.name ?? '',
  };
  one.steps.push(step);
  return step;
}

/** The classifications: what happened, and to what kind of installation. */
export const classes = [
  { title: 'Intervento', groups: [['Guasto', ['Elettrico', 'Meccanico', 'Porte']], ['Manutenzione', ['Ordinaria', 'Straordinaria']], ['Verifica', ['Annuale']]] },
  { title: 'Impianto', groups: [['Persone', ['Ascensore', 'Montalettighe', 'Scala mobile']], ['Merci', ['Montacarichi']]] },
] as const;

/** The values of a classification with their ids. */
export const valuesOf = (number: 0 | 1) => classes[number].groups.flatMap(([group, names], g) =>
  names.map((name, i) => ({ id: (number + 1) * 100 + (g + 1) * 10 + i, group, name })));

const HOUR = 3_600_000;
const numberOf = (id: number): string => `${new Date().getFullYear()}/${id % 100_000}`;
const dated = (time: number): string => new Date(time).toLocaleDateString('it', { day: '2-digit', month: '2-digit', year: 'numeric' });

const titles = [
  'Ascensore fermo con porte aperte al piano terra', 'Rumore in cabina durante la salita', 'Sostituzione pulsantiera secondo piano', 'Manutenzione semestrale',
  'Controllo annuale paracadute', 'Porta di piano che non si chiude', 'Verifica dopo allagamento fossa', 'Adeguamento illuminazione di emergenza',
  'Sostituzione funi e verifica del limitatore di velocità dopo ispezione', 'Citofono di cabina muto',
];

/** The fields of a case that say whom it is for. */
export function subjectFields(who: Who, kind: 'S' | 'P', id: string): Case['fields'] {
  const { fn = '', ln = '', ind, ci, cap, pr } = (person(who, kind, id) ?? {}) as Record<string, string>;
  const subject = kind === 'P' ? { idPro: Number(id), tipo_anag: 'P' } : { idSogg: id, tipo_anag: 'C' };
  return { ...subject, rif: `${fn} ${ln}`.trim(), ind, loc: ci, cap, sigProv: pr?.slice(-2) } as Case['fields'];
}

/** The first cases show one thing each: an installation, a workflow, a resource, a closed case, many notes, a prospect. The last ones are odd. */
function make(who: Who, id: number, number: number): Case {
  const random = new Random('case', id);
  const isProspect = number === 5;
  const subject = isProspect ? String(71 + (who.company - 1) * 1_000_000) : String(101 + (number * 7 + 3) % 30); // both companies know these customers
  const opened = today() - random.below(40) * DAY + 8 * HOUR + random.below(600) * 60_000;
  const due = today() + (random.below(30) - 5) * DAY;
  const [what, kind] = [random.of(valuesOf(0)), random.of(valuesOf(1))];
  const hasWorkflow = number % 4 < 3;
  const isClosed = number === 3;
  const [from] = contactsOf(who, isProspect ? 'P' : 'S', subject);
  const one: Case = {
    id, company: who.company, changed: 0, steps: [],
    fields: {
      num: numberOf(id), tipo: number % 4 === 0 ? 'M' : number === 2 ? 'R' : 'S', titolo: number < 10 ? titles[number] : random.of(titles),
      desc: random.below(3) ? 'Chiavi presso la portineria' : '', prior: String(number === 0 ? 4 : 1 + random.below(3)), stato: isClosed ? 'C' : 'A', esito: isClosed ? 1 : undefined,
      dtApe: opened, dtScad: due, dtScadPas: due, dtSched: due - 2 * DAY + (8 + random.below(9)) * HOUR, dtChiu: isClosed ? today() : undefined, dtNome: `Aperta il ${dated(opened)} da ${userName(who, 1 + random.below(6))}`,
      ...subjectFields(who, isProspect ? 'P' : 'S', subject), matri: random.below(3) ? `KL-${1000 + random.below(9000)}` : '',
      cls1: what.name, cls1Id: what.id, cls2: kind.name, cls2Id: kind.id, idWk: hasWorkflow ? workflowOf(who.company).id_wf_t : undefined,
      ...(number === 2 && { idRiso: 1, des_risorsa: 'Furgone attrezzato' }), ...(number % 4 === 0 && { idImp: id }),
      letta: number % 3 ? 1 : 0, notifica: number % 5 ? 0 : 1 + random.below(3),
      des_utenti: userName(who, ME), utenti: String(ME), des_gruppi: groups[0]!.name, gruppi: '1', contat: from ? [from as never] : [],
    },
  };
  const { righe } = workflowOf(who.company);
  const at = hasWorkflow ? number % 3 : 0;
  for (const step of righe.slice(0, at + 1)) {
    startStep(who, one, {
      dtIncar: opened, ...(hasWorkflow && { idWkR: step.id_wf_r, titWf: step.titolo }), ...(number % 6 === 5 ? { group: 1 } : { user: number % 4 === 2 ? 3 : ME }),
    });
  }
  const notes = number === 4 ? 45 : number % 5 === 1 ? 2 : 0;
  for (let n = 0; n < notes; n++) addNote(who, one.steps.at(-1)!, { note: n % 2 ? 'Cliente avvisato' : 'Ricambio ordinato', pub: n % 2 ? 'S' : 'N', dt_ini: opened + n * HOUR, user: n % 3 ? ME : 3 });
  const { fields, step, notes: oddNotes = [] } = oddCases[who.company]?.[number] ?? {};
  one.fields = { ...one.fields, ...fields };
  if (step === null) one.steps = [];
  else Object.assign(one.steps.at(-1)!, step);
  for (const note of oddNotes) Object.assign(addNote(who, one.steps.at(-1)!, { note: '', pub: 'N', dt_ini: opened }), note);
  return one;
}

/** Adds a note to a step, and returns it. */
export function addNote(who: Who, step: Step, { user = ME, ...own }: Pick<Note, 'note' | 'pub' | 'dt_ini'> & { readonly user?: number }): Note {
  const note: Note = { ...own, id_pra_note: nextId(who, `notes of ${step.idR}`, step.idR * 100), id_pra_r: step.idR, dt_ins: own.dt_ini, id_ute: user, cogn_nome: userName(who, user) };
  step.praNote.push(note);
  return note;
}
