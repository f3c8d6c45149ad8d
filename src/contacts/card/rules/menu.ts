import { text, type TextKey } from '#base/texts.ts';
import type { Person } from '../../person.ts';

type Entry = 'sync' | 'contacts' | 'edit' | 'send';

const labels: Readonly<Record<Entry, TextKey>> = { sync: 'mob.G_Syncro', contacts: 'mob.G_Contatti', edit: 'mob.Doc_Modifica', send: 'mob.Doc_Invia' };

/** What the menu of somebody's card offers. A prospect whom the server does not know yet can't be synchronised. */
export function entriesFor({ tipo, id_qel, modificato }: Pick<Person, 'tipo' | 'id_qel' | 'modificato'>, mayEditProspects: boolean): Record<Entry, string> {
  const edits = tipo === 'P' && mayEditProspects;
  const offered: Record<Entry, boolean> = { sync: tipo !== 'C' && !(id_qel! < 0), contacts: true, edit: edits, send: edits && Boolean(modificato) };
  const entries = (Object.keys(labels) as Entry[]).filter((entry) => offered[entry]).map((entry) => [entry, text(labels[entry])]);
  return Object.fromEntries(entries) as Record<Entry, string>;
}
