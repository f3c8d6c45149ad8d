// What the user fills in of a prospect, and what it must hold.
import type { TextKey } from '#base/texts.ts';
import type { AnasogRow } from '#database/rows.ts';

const empty = {
  rag_soc_1: '', rag_soc_2: '', indirizzo: '', localita: '', cap: '', nazione: 'IT', provincia: '', piva: '', cod_fisc: '',
  email: '', email2: '', cell: '', fax: '', tel: '', tel2: '', iban: '', note: '',
};
type Field = keyof typeof empty;

/** Texts under the names of their columns. */
export type ProspectEntry = Readonly<Record<Field, string>>;

export const emptyEntry: ProspectEntry = empty;

const fields = Object.keys(empty) as Field[];
const eachField = (text: (field: Field) => string): ProspectEntry => Object.fromEntries(fields.map((field) => [field, text(field)])) as ProspectEntry;

/** What is stored of a prospect, to be changed. */
export const entryOf = (stored: Pick<AnasogRow, Field>): ProspectEntry => eachField((field) => stored[field] ?? '');

/** Without the blanks around the texts. */
export const trimmed = (entry: ProspectEntry): ProspectEntry => eachField((field) => entry[field].trim());

/** A new prospect of a company with contracts is a person, with first name and surname. */
export const isPerson = (isNew: boolean, contracts: boolean): boolean => isNew && contracts;

/** The fields that may not be empty, each with what the user is told. A contract can be made only with someone who can be reached. */
export function requiredFields(isNew: boolean, contracts: boolean): Partial<Record<Field, TextKey>> {
  if (!contracts) return { rag_soc_1: 'mob.Rub_ragSoc1Error' };
  return {
    rag_soc_1: 'mob.Rub_NomeError', ...(isPerson(isNew, contracts) && { rag_soc_2: 'mob.Rub_CognomeError' as const }),
    indirizzo: 'mob.Rub_indirizzoError', localita: 'mob.Rub_localitaError', provincia: 'mob.Rub_provinciaError',
    email: 'mob.Rub_emailError', tel: 'mob.Rub_numeroError',
  };
}
