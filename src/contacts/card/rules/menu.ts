import type { Person } from '../../person.ts';

export type CardEntry = 'sync' | 'contacts' | 'consignees' | 'edit' | 'send';

/** The entries in the menu of a person's card. A prospect that the server does not know yet can't be synchronised. */
export function entriesFor({ tipo, id_qel, modificato }: Pick<Person, 'tipo' | 'id_qel' | 'modificato'>, mayEditProspects: boolean): CardEntry[] {
  const edits = tipo === 'P' && mayEditProspects;
  const offered: Record<CardEntry, boolean> = { sync: tipo !== 'C' && !(id_qel! < 0), contacts: true, consignees: tipo === 'S', edit: edits, send: edits && Boolean(modificato) };
  return (Object.keys(offered) as CardEntry[]).filter((entry) => offered[entry]);
}
