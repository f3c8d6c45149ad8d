import type { Signal } from '@preact/signals-core';
import type { Order } from '#documents/header.ts';
import type { PlainDraft } from '#documents/rows/draft.ts';

/** A plain row in its editor, and its document. The fields follow each change. */
export interface EditedRow { readonly order: Order; readonly draft: Signal<PlainDraft> }

export const change = ({ draft }: EditedRow, changes: Partial<PlainDraft>): void => { draft.value = { ...draft.value, ...changes }; };
