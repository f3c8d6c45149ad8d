import { open } from '#ui/stack.ts';
import { hasColours, rowDraft } from './draft.ts';

/** Opens the editor for the row that is being written. It answers with true if the row was saved. */
export const editRow = async (): Promise<boolean> => !!await (open as (id: string) => Promise<unknown>)(hasColours(rowDraft.value!) ? 'idInsRigaTC' : 'idInsRigaNoTC');
