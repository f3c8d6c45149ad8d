// The calendars of the demo companies: those of users, groups and resources.
import type { Who } from '../call.ts';
import { person } from '../contacts/people.ts';

/** A calendar that the user can choose, with what he may do in it: 0 and 1 only look, 2 also change. */
export interface Calendar {
  readonly idrecord: string;
  readonly tp: string;
  readonly descrizione: string;
  readonly what_can_see: 0 | 1 | 2;
  readonly dt_ini_val?: number;
  readonly dt_fi_val?: number;
}

/** The demo user. */
export const ME = '7';

const monthStart = (later: number): number => new Date(new Date().getFullYear(), new Date().getMonth() + later).getTime();

/** In the large company the group of technicians has 40 people. */
const technicians = (who: Who): string[] => Array.from({ length: who.size === 'large' && who.company === 1 ? 40 : 12 }, (_, i) => String(i + 1));

export const membersOf = (who: Who, group: string): string[] => (group === '501' ? technicians(who) : ['3', '5', ME]);

function userName(who: Who, id: string): string {
  if (id === ME) return 'Rossi Anna';
  const { fn, ln } = person(who, 'U', id) ?? { ln: 'Tecnico', fn: id };
  return `${ln as string} ${fn as string}`;
}

const calendar = (tp: string, idrecord: string, descrizione: string, more: Partial<Calendar> = {}): Calendar =>
  ({ idrecord, tp, descrizione, what_can_see: 2, ...more });

/** A customer or prospect of an event. The second company also works for customers of the first one, which the device doesn't get. */
export const subjectOf = (who: Who, subject: readonly [kind: 'S' | 'P', id: string]) => person(who, ...subject) ?? person({ ...who, company: 1 }, ...subject);

/** All calendars of a kind. Those of user 2 and of the first van can only be looked at, and machines are rented until the end of the month. */
export function calendarsOf(who: Who, kind: string): Calendar[] {
  const rented = { dt_ini_val: monthStart(-1), dt_fi_val: monthStart(1) - 1 };
  switch (kind) {
    case 'ute': return technicians(who).map((id) => calendar('U', id, userName(who, id), { what_can_see: id === '2' ? 1 : 2 }));
    case 'grp': return [calendar('G', '501', 'Tecnici'), calendar('G', '502', 'Pronto intervento')];
    case 'M': return [calendar('M', '601', 'Paranco 500 kg', rented), calendar('M', '602', 'Tester funi', rented)];
    case 'L': return [calendar('L', '611', 'Sala riunioni')];
    case 'S': return [calendar('S', '621', 'Furgone GK 482 LP', { what_can_see: 1 }), calendar('S', '622', 'Furgone GB 105 TR')];
    default: return [];
  }
}

export const kinds = [{ cod: 'grp', des: 'Gruppo' }, { cod: 'M', des: 'Macchina' }, { cod: 'L', des: 'Luogo' }, { cod: 'S', des: 'Veicolo' }];

/** The resources of each grouping. */
export const groupings: Readonly<Record<string, readonly string[]>> = { NORD: ['601', '621'], SUD: ['602', '622'] };
