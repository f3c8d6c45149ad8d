// Texts about a person in the address book.
import { text } from '#base/texts.ts';
import type { Person } from '../person.ts';

/** Whether a person is a human being, and not a company: a contact person or a user. */
export const isHuman = ({ tipo }: Pick<Person, 'tipo'>): boolean => tipo === 'C' || tipo === 'U';

/** Whether only this device knows a person: the server has not given it an id yet. */
export const isNew = ({ id_qel }: Pick<Person, 'id_qel'>): boolean => (id_qel ?? 0) < 0;

/** The type and the code: "C - 001284". */
export const codeLine = (person: Person): string =>
  (isHuman(person) ? '' : [person.cod_tp_sog || person.tp_sog || person.tipo, person.cod_sog].filter(Boolean).join(' - '));

/** The name, and the second line that a company may have. */
export function nameLines(person: Person): [name: string, second: string] {
  const [first, second] = [person.rag_soc_1, person.rag_soc_2].map((name) => name?.trim().replace(/^--$/, '') ?? '') as [string, string];
  return isHuman(person) ? [`${second} ${first}`.trim() || noName(), ''] : [first || noName(), second];
}

/** Stands in the place of a name that is missing. */
export const noName = (): string => `(${text('mob.G_NessunNome')})`;

/** The province alone: a prospect's begins with its country, "ITBO". */
export const provinceOf = ({ tipo, provincia }: Person): string => (tipo === 'P' ? provincia?.slice(2, 6) : provincia)?.trim() ?? '';

/** The town and the province: "Bologna - BO". */
export function placeLine(person: Person): string {
  const province = provinceOf(person);
  return person.tipo === 'C' && !province ? '' : [person.localita, province].filter(Boolean).join(' - ');
}

/** Whether a person with unsent changes is new on this device, or the server has an older version of it. */
export function changeOf(person: Person): 'new' | 'changed' | undefined {
  if (!person.modificato) return undefined;
  return person.attivo_sn === 'N' || isNew(person) ? 'new' : 'changed';
}
