import { asCode, asText, needed, orElse, recordOf, type Read } from '#base/reading.ts';

/** A note on a document. Companies without types of notes leave the type empty. */
export const noteRecord = recordOf({ tipo: orElse(asCode, ''), descr: needed(asText) });
export type Note = Read<typeof noteRecord>;
