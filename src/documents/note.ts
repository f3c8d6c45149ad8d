import { asCode, asText, needed, recordOf, type Read } from '#base/reading.ts';

/** A note on a document. Companies without types of notes leave the type empty. */
export const noteRecord = recordOf({ tipo: needed<string>((sent, odd) => asCode(sent, odd) ?? ''), descr: needed(asText) });
export type Note = Read<typeof noteRecord>;
