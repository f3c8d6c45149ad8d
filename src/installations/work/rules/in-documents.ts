import { text } from '#base/texts.ts';
import type { StoredWork } from '../list.ts';

const named = ({ descr_art, documents }: StoredWork): string =>
  [descr_art ?? text('mob.Imp_ArtNonInAnagrafica'), (JSON.parse(documents) as string[]).join(', ')].filter(Boolean).join(': ');

/** Tells the user which documents were made from these rows. */
export const inDocuments = (rows: readonly StoredWork[]): string => [text('mob.Imp_RicambioConDocGenerato'), ...rows.map(named)].join('<br>');
