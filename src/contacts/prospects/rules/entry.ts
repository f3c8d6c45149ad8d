// What the user enters about a prospect or a party of a contract, and what it must hold.
import { differing } from '#base/changes.ts';
import { FieldFailure } from '#base/failure.ts';
import { idControll_CheckIbanFunc, idControll_ControllaCF, idControll_controllaPIVA } from '#base/tax-codes.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import type { Province } from '../places.ts';

const empty = {
  rag_soc_1: '', rag_soc_2: '', indirizzo: '', localita: '', cap: '', nazione: 'IT', provincia: '', piva: '', cod_fisc: '',
  email: '', email2: '', cell: '', fax: '', tel: '', tel2: '', iban: '', dban: '', note: '',
};
export type Field = keyof typeof empty;

/** The entries, by the names of their columns. */
export type ProspectEntry = Readonly<Record<Field, string>>;

/** An address changes as a whole: half of what is stored may have come from the office. */
export const address = ['indirizzo', 'localita', 'cap', 'nazione', 'provincia'] as const;

const fields = Object.keys(empty) as Field[];
const eachField = (text: (field: Field) => string): ProspectEntry => Object.fromEntries(fields.map((field) => [field, text(field)])) as ProspectEntry;

/** Somebody who is stored. The province of a customer is stored without the code of its country. */
type Stored = Pick<VsgAnasogRow, Field | 'tipo'>;

/** The country of somebody who is stored. Who has none is in Italy. */
export const countryOf = ({ nazione }: { readonly nazione?: string | null }): string => nazione || empty.nazione;

/** The entries of somebody who is stored, or those that a new prospect begins with. */
export function entryOf(stored?: Stored): ProspectEntry {
  if (!stored) return { ...empty }; // a form writes into it
  const nazione = countryOf(stored);
  const provincia = stored.provincia ?? '';
  return { ...eachField((field) => stored[field] ?? ''), nazione, provincia: provincia && stored.tipo === 'S' ? nazione + provincia : provincia };
}

/** What the user has changed of somebody, as it is stored. The office may have written blanks around a text or in a code: without them it is the same. */
export function editsOf(stored: Stored, entry: ProspectEntry): Partial<ProspectEntry> {
  const [before, now] = [trimmed(entryOf(stored)), trimmed(entry)];
  const columns = { ...now, provincia: stored.tipo === 'S' ? now.provincia.slice(now.nazione.length) : now.provincia };
  return Object.fromEntries(Object.keys(differing(now, before, [address])).map((field) => [field, columns[field as Field]]));
}

/** Changes the country, and empties a province of another country. The code of a province begins with that of its country. */
export const inCountry = (entry: ProspectEntry, nazione: string): ProspectEntry =>
  ({ ...entry, nazione, provincia: nazione && entry.provincia.startsWith(nazione) ? entry.provincia : '' });

/** The provinces to choose from in a country. The server lists those of some countries only. */
export const provincesIn = (country: string, provinces: readonly Province[]): readonly Province[] => provinces.filter(({ sig_stato }) => sig_stato === country);

/** Whether a stored address has a province. One without a country is in Italy. */
export const hasProvince = (country: string | null | undefined, provinces: readonly Province[]): boolean => provincesIn(country || empty.nazione, provinces).length > 0;

/** Removes the blanks around the texts. Codes are in capitals and have none at all: an IBAN is often typed in groups. */
export const trimmed = (entry: ProspectEntry): ProspectEntry =>
  eachField((field) => (field in checks ? entry[field].replace(/\s/g, '').toUpperCase() : entry[field].trim()));

/** What the form is for: a new prospect, the new holder of a contract, or changes to a prospect. */
export type FormKind = 'new' | 'contract' | 'change';

/** In a company with contracts a new prospect is a human being, with first name and surname. */
export const isPerson = (kind: FormKind, contracts: boolean): boolean => kind === 'new' && contracts;

/** Puts first name and surname into one column, as they are stored. */
export const asPerson = (entry: ProspectEntry): ProspectEntry => ({ ...entry, rag_soc_1: `${entry.rag_soc_2} ${entry.rag_soc_1}`, rag_soc_2: '' });

/** The fields that may not be empty, with the message for each. For a contract the prospect must have an address, a phone number and a mail address. */
export const requiredFields = (kind: FormKind, contracts: boolean, withProvince: boolean): Partial<Record<Field, TextKey>> => (contracts ? {
  rag_soc_1: 'mob.Rub_NomeError', ...(isPerson(kind, contracts) && { rag_soc_2: 'mob.Rub_CognomeError' }),
  indirizzo: 'mob.Rub_indirizzoError', localita: 'mob.Rub_localitaError', ...(withProvince && { provincia: 'mob.Rub_provinciaError' }),
  email: 'mob.Rub_emailError', tel: 'mob.Rub_numeroError',
} : { rag_soc_1: 'mob.Rub_ragSoc1Error' });

/** Checks of codes. Each returns what is wrong, or an empty text. Only the VAT numbers of Italy are known here. */
export const checks: Partial<Record<Field, (code: string, country: string) => string>> = {
  piva: (number, country) => (['', 'IT'].includes(country) ? idControll_controllaPIVA(number) : ''),
  cod_fisc: idControll_ControllaCF,
  iban: (code) => (code === '' || idControll_CheckIbanFunc(code) ? '' : text('mob.Rub_ibanError')),
};

/** What the keyboard of a phone begins with a capital letter. Codes have no other letters. */
export const capitalsIn = (field: Field): 'off' | 'words' | 'characters' => (field.startsWith('email') ? 'off' : field in checks ? 'characters' : 'words');

/** Refuses the first entry that is missing. */
export function checkFilled(entry: ProspectEntry, required: Partial<Record<Field, TextKey>>): void {
  const missing = fields.find((field) => required[field] && !entry[field]);
  if (missing) throw new FieldFailure(text(required[missing]!), missing);
}

/** Refuses the first wrong code that the user has entered. What the office has entered stays. */
export function checkCodes(edits: Partial<ProspectEntry>, { nazione }: ProspectEntry): void {
  for (const field of fields) {
    const fault = checks[field]?.(edits[field] ?? '', nazione);
    if (fault) throw new FieldFailure(fault, field);
  }
}
