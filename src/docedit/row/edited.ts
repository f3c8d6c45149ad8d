// The plain row that is open in its editor. Each change is stored at once, and the fields follow.
import { documentHeader, type DocumentHeader } from '#documents/header.ts';
import { rowDraft, type PlainDraft } from '#documents/rows/draft.ts';

export const edited = (): PlainDraft => rowDraft.value as PlainDraft;
export const header = (): DocumentHeader => documentHeader.value!;

export const change = (changes: Partial<PlainDraft>): void => { rowDraft.value = { ...edited(), ...changes, salvato: false }; };
