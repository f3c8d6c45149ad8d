// The people that the user opened last, for each company.
import { stored } from '#base/shared.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { Listing } from './listed.ts';
import { idOf, type Person } from './person.ts';
import { idRubr_getAnagrafica } from './subject.ts';

type Recent = Pick<Person, 'id_sogg' | 'id_qel' | 'tp_sog' | 'tipo'>;

const recent = (company = getIdDitta()) => stored<readonly Recent[]>(`soggettiRecenti_${company}`, []);

/** Each person once, in its first place. */
const distinct = (people: readonly Recent[]): Recent[] => [...new Map(people.map((who) => [who.tipo + idOf(who), who])).values()];

/** Puts a person first in the list of the last ten. */
export function remember({ id_sogg, id_qel, tp_sog, tipo }: Person): void {
  const state = recent();
  state.value = distinct([{ id_sogg, id_qel, tp_sog, tipo }, ...state.value]).slice(0, 10);
}

/** Puts what a prospect has become in its place. This belongs into the transaction that stores it, because an open list is read again as soon as that ends. */
export function replaceRecent(company: number, prospect: number, { tipo, id }: SubjectKey): void {
  const now = tipo === 'S' ? { tipo, id_sogg: String(id), id_qel: 0, tp_sog: 'C' } : { tipo, id_sogg: null, id_qel: Number(id), tp_sog: '' };
  const state = recent(company);
  state.value = distinct(state.value.map((who) => (who.tipo === 'P' && who.id_qel === prospect ? now : who)));
}

/** Lists the people that were opened last, the latest first. People that were deleted since are left out. */
export const recentPeople = (db: Sql): Listing => ({
  kind: 'recent',
  tables: ['anasog'],
  async page(offset) {
    const people = offset > 0 ? [] : recent().value.map((who) => idRubr_getAnagrafica(db, who.tipo, idOf(who), getIdDitta()));
    return (await Promise.all(people)).flat();
  },
});
