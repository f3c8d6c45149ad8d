// What real cases have after twenty years: texts as long as they can be, hardly any text at all, odd characters, and things that are gone. The last cases of each company have it.
import type { CaseRecord } from '../../src/cases/download/record.ts';
import { DAY, today } from '../days.ts';
import type { Note, Step } from './case.ts';

interface Odd {
  readonly fields: Partial<CaseRecord>;
  /** Changes to the active step. With null the case has no steps. */
  readonly step?: Partial<Step> | null;
  readonly notes?: readonly Partial<Note>[];
}

const filled = (text: string, length: number): string => text.repeat(Math.ceil(length / text.length)).slice(0, length).trim();
const names = (count: number): string => Array.from({ length: count }, (_, i) => `Della Valle Massimiliano ${i + 1}`).join(';');

const long: Odd = {
  fields: {
    titolo: filled('Sostituzione completa del gruppo di trazione ', 100), desc: filled('Il cliente chiede di essere avvisato almeno due giorni prima. ', 250),
    rif: filled('Consorzio Interprovinciale per la Bonifica ', 50), ind: filled('Strada Provinciale del Lago di Santa Caterina Valfurva ', 100), loc: filled('San Valentino in Abruzzo Citeriore ', 50),
    matri: filled('SN0004711', 100), cls1: filled('Manutenzione straordinaria programmata ', 100), cls2: filled('Piattaforma elevatrice oleodinamica ', 100),
    des_utenti: names(20), des_gruppi: names(5), des_contatti: names(8), des_divisione: filled('Divisione Impianti Speciali ', 200),
  },
  step: { titWf: filled('Attesa di ricambi dal fornitore ', 50), descUteInc: filled('Della Valle Massimiliano ', 100) },
  notes: [{ note: filled('Telefonato, nessuna risposta. ', 250) }],
};

const nothing = Object.fromEntries([
  'titolo', 'desc', 'tipo', 'prior', 'stato', 'dtApe', 'dtScad', 'dtScadPas', 'dtSched', 'dtNome', 'idSogg', 'tipo_anag', 'rif', 'ind', 'loc', 'cap', 'sigProv', 'matri', 'cls1', 'cls1Id', 'cls2',
  'cls2Id', 'idWk', 'idImp', 'utenti', 'des_utenti', 'gruppi', 'des_gruppi', 'contat',
].map((member) => [member, undefined])) as Partial<CaseRecord>;

const characters: Odd = {
  fields: {
    titolo: 'Porta <b>n. 3</b> dell\'ascensore "Müller & Söhne"', desc: 'Citofonare\r\n\tall\'interno 4\\5\n\n100% urgente ✔', rif: 'L\'Équipe d\'Été S.n.c. <Bari>', prior: '9', stato: 'X',
    ind: 'Via dell\'Orso, 3/b', cap: '0', des_utenti: ';;Rossi Anna; ;', des_gruppi: ';',
  },
  notes: [{ note: 'Prima riga\r\nseconda riga <i>obliqua</i>' }, { note: '' }, { note: 'Senza autore e data', cogn_nome: '', dt_ini: 0, dt_ins: 0 }],
};

/** The customer, the workflow, the resource and the order have been deleted since. */
const gone: Odd = {
  fields: {
    idSogg: '999999', rif: 'Ditta cessata', idWk: 999, idRiso: 999, des_risorsa: 'Gru venduta', stato: 'C', dtApe: Date.UTC(2006, 1, 28), dtScad: Date.UTC(2006, 2, 1), dtScadPas: Date.UTC(2006, 2, 1),
    dtSched: undefined, contat: [], documenti: [{ id_pra_doc: 999, id_doc_mrv: 999_999, cod_doc: 'ORD', num_doc: '12' }],
  },
  step: { idWkR: 9999, titWf: 'Collaudo', idUteInc: 999, descUteInc: '' },
};

const busy: Odd = { fields: { num: 'A', titolo: '?', prior: '4', letta: 0, notifica: 12_345, dtScad: today() - 400 * DAY }, step: { idUteInc: null, descUteInc: '', idGrupLav: 9, descGrupLav: '' } };

/** These cases of each company by their numbers. */
export const oddCases: Readonly<Record<number, Readonly<Record<number, Odd>>>> = {
  1: { 40: long, 41: { fields: nothing, step: null }, 42: characters, 43: gone, 44: busy }, 2: { 6: characters },
};
