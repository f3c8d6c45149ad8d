import { batch } from '@preact/signals-core';
import { datiSog, infoComm } from '#contacts/subject.ts';
import { open } from '#ui/stack.ts';

/** Opens the documents of the whole company, and not only those of the current subject. */
export async function openAllDocuments(): Promise<void> {
  batch(() => { datiSog.value = infoComm.value = null; });
  await open('documentDetail');
}
