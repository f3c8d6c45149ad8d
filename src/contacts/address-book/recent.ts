// The people that the user opened last, for each company.
import { stored } from '#base/shared.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { Listing } from '../listed.ts';
import { idOf, type Person } from '../person.ts';
import { idRubr_getAnagrafica } from '../subject.ts';

const recent = () => stored<readonly Pick<Person, 'id_sogg' | 'id_qel' | 'tp_sog' | 'tipo'>[]>(`soggettiRecenti_${getIdDitta()}`, []);

/** Puts a person first in the list of the last ten. */
export function remember({ id_sogg, id_qel, tp_sog, tipo }: Person): void {
  const state = recent();
  const others = state.value.filter((other) => other.tipo !== tipo || other.id_sogg !== id_sogg || other.id_qel !== id_qel);
  state.value = [{ id_sogg, id_qel, tp_sog, tipo }, ...others].slice(0, 10);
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
