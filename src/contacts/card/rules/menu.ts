import { text } from '#base/texts.ts';
import type { Person } from '../../person.ts';

type Entry = 'sync' | 'contacts' | 'edit' | 'send';

/** The entries in the menu of a person's card. A prospect that the server does not know yet can't be synchronised. */
export function entriesFor({ tipo, id_qel, modificato }: Pick<Person, 'tipo' | 'id_qel' | 'modificato'>, mayEditProspects: boolean): Record<Entry, string> {
  const edits = tipo === 'P' && mayEditProspects;
  return {
    ...(tipo !== 'C' && !(id_qel! < 0) && { sync: text('mob.G_Syncro') }),
    contacts: text('mob.G_Contatti'),
    ...(edits && { edit: text('mob.Doc_Modifica') }),
    ...(edits && modificato && { send: text('mob.Doc_Invia') }),
  } as Record<Entry, string>;
}
