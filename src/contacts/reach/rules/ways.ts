// The ways to reach people, one in each row. The name of a person comes first, then its phone numbers and mail addresses.
import type { VsgContattiRow } from '#database/rows.ts';

export interface Way extends VsgContattiRow {
  readonly tipo_dato: '0nome' | '1tel' | '2cell' | '3email';
  /** "S" for one of those who were chosen for a case or an event. */
  readonly sn_contatto_sel?: 'S' | 'N';
}

const upper = (text: string | null): string => text?.toUpperCase() ?? '';

/** Leaves out numbers and addresses that a person has twice. Two people of the same name become one with both roles. */
export function idRubr_cleanResultContatti(rows: readonly Way[]): Way[] {
  const clean: Way[] = [];
  const known = new Set<string>();
  let person = -1;
  for (const row of rows) {
    const before = clean[person];
    if (row.tipo_dato !== '0nome') {
      const way = `${row.tipo_dato} ${row.dato}`;
      if (!known.has(way)) clean.push(row);
      known.add(way);
    } else if (before && upper(before.dato) === upper(row.dato)) clean[person] = { ...before, carica: joined(before.carica, row.carica) };
    else {
      person = clean.push(row) - 1;
      known.clear();
    }
  }
  return clean;
}

/** Both roles, each once: "Buyer, Manager". */
const joined = (...roles: readonly (string | null)[]): string =>
  [...new Set(roles.flatMap((role) => role?.split(',') ?? []).map((role) => role.trim()).filter(Boolean))].join(', ');
