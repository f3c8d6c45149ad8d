import { text } from '#base/texts.ts';
import type { StoredWork } from '../list.ts';
import { workName } from './name.ts';

const named = (row: StoredWork): string => [workName(row), (JSON.parse(row.documents) as string[]).join(', ')].filter(Boolean).join(': ');

/** Tells the user which documents were made from these rows. */
export const inDocuments = (rows: readonly StoredWork[]): string => [text('mob.Imp_RicambioConDocGenerato'), ...rows.map(named)].join('<br>');
