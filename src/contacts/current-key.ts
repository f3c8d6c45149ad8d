// The server gives a new prospect another id, and may make a customer of any prospect. What was opened before still knows it as it was.
import { shared } from '#base/shared.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Kind } from './person.ts';

/** The `id_sogg` of a customer, or the `id_qel` of anyone else. */
export interface PersonKey { readonly tipo: Kind; readonly id: string | number }

/** What these prospects have become, by company and former id: "7|-12". */
const successors = shared<Readonly<Record<string, SubjectKey>>>({});

/** Notes what a prospect has become. This belongs into the transaction that stores it, because open lists are read again as soon as that ends. */
export function noteSuccessor(company: number, before: number, now: SubjectKey): void {
  if (now.tipo === 'S' || now.id !== before) successors.value = { ...successors.value, [`${company}|${before}`]: now };
}

/** The key by which somebody is known now. */
export function currentKey<Key extends PersonKey>(key: Key, company = getIdDitta()): Key | SubjectKey {
  const now = key.tipo === 'P' ? successors.value[`${company}|${key.id}`] : undefined;
  return now ? currentKey(now, company) : key;
}
