// A case that was made on this device gets another id when the server has taken it. A screen that was opened before still knows it by the old one.
import { currentKey } from '#contacts/current-key.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { subjectIds } from './filter/rules/filter.ts';

/** The server's ids of these cases, by their negative ids. A new case may get the same negative id again, and then leaves this list. */
export const idsOfNewCases = new Map<number, number>();

/** The id that a case has now. */
export const currentId = (id: number): number => idsOfNewCases.get(id) ?? id;

/** The columns that say whose a case of a prospect is now. */
export function prospectNow(prospect: number, company?: number): Pick<PraticheTRow, 'id_soggetto' | 'id_prospect' | 'tipo_anag'> {
  const { tipo, id } = currentKey({ tipo: 'P', id: prospect }, company);
  return { ...subjectIds(tipo, id), tipo_anag: tipo };
}
