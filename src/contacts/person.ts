import type { VsgAnasogRow } from '#database/rows.ts';

/** S customer or supplier, P prospect, C contact person, U user. */
export type Kind = 'S' | 'P' | 'C' | 'U';

/** Someone of the address book, with the name of whom a contact person belongs to. */
export interface Person extends Omit<VsgAnasogRow, 'id' | 'tipo'> {
  readonly id: number;
  readonly tipo: Kind;
}
