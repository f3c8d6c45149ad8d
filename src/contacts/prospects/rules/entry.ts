// What the user fills in of a prospect, and what it must hold.
import { FieldFailure } from '#base/failure.ts';
import { idControll_CheckIbanFunc, idControll_ControllaCF, idControll_controllaPIVA } from '#base/tax-codes.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { Person } from '../../person.ts';

const empty = {
  rag_soc_1: '', rag_soc_2: '', indirizzo: '', localita: '', cap: '', nazione: 'IT', provincia: '', piva: '', cod_fisc: '',
  email: '', email2: '', cell: '', fax: '', tel: '', tel2: '', iban: '', note: '',
};
export type Field = keyof typeof empty;

/** Texts under the names of their columns. */
export type ProspectEntry = Readonly<Record<Field, string>>;

const fields = Object.keys(empty) as Field[];
const eachField = (text: (field: Field) => string): ProspectEntry => Object.fromEntries(fields.map((field) => [field, text(field)])) as ProspectEntry;

/** What is stored of a prospect, or the beginnings of a new one. One without a country is in Italy. */
export const entryOf = (stored: Pick<Person, Field> = empty): ProspectEntry =>
  ({ ...eachField((field) => stored[field] ?? ''), nazione: stored.nazione || empty.nazione });

/** Chooses the country. A province of another one is emptied; its code begins with that of its country. */
export const inCountry = (entry: ProspectEntry, nazione: string): ProspectEntry =>
  ({ ...entry, nazione, provincia: nazione && entry.provincia.startsWith(nazione) ? entry.provincia : '' });

/** Without the blanks around the texts. */
export const trimmed = (entry: ProspectEntry): ProspectEntry => eachField((field) => entry[field].trim());

/** What kind of prospect a form is for: a new one, the holder of a contract who is new too, or one that is changed. */
export type FormKind = 'new' | 'contract' | 'change';

/** To a company with contracts a new prospect is a person, with first name and surname. */
export const isPerson = (kind: FormKind, contracts: boolean): boolean => kind === 'new' && contracts;

/** A person is stored by his whole name. */
export const asPerson = (entry: ProspectEntry): ProspectEntry => ({ ...entry, rag_soc_1: `${entry.rag_soc_2} ${entry.rag_soc_1}`, rag_soc_2: '' });

/** The fields that may not be empty, each with what the user is told. A contract can be made only with someone who can be reached. */
export const requiredFields = (kind: FormKind, contracts: boolean): Partial<Record<Field, TextKey>> => (contracts ? {
  rag_soc_1: 'mob.Rub_NomeError', ...(isPerson(kind, contracts) && { rag_soc_2: 'mob.Rub_CognomeError' }),
  indirizzo: 'mob.Rub_indirizzoError', localita: 'mob.Rub_localitaError', provincia: 'mob.Rub_provinciaError',
  email: 'mob.Rub_emailError', tel: 'mob.Rub_numeroError',
} : { rag_soc_1: 'mob.Rub_ragSoc1Error' });

/** What is wrong with the codes that can be checked; the empty text when they are right, or empty. */
export const checks: Partial<Record<Field, (code: string) => string>> = {
  piva: idControll_controllaPIVA,
  cod_fisc: idControll_ControllaCF,
  iban: (code) => (code === '' || idControll_CheckIbanFunc(code) ? '' : text('mob.Rub_ibanError')),
};

/** Refuses what is missing or wrong, the first of it. */
export function check(entry: ProspectEntry, required: Partial<Record<Field, TextKey>> = {}): void {
  const missing = fields.find((field) => required[field] && !entry[field]);
  if (missing) throw new FieldFailure(text(required[missing]!), missing);
  for (const field of fields) {
    const fault = checks[field]?.(entry[field]);
    if (fault) throw new FieldFailure(fault, field);
  }
}
