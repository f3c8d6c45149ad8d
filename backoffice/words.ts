// Words for errors with a single record. They are written into its note or title, so that the errors can be tried in the running app, too.
import { LostAnswer, perDevice, Refusal } from './call.ts';

const words = [
  '#refuse', // the server refuses the record
  '#lost', // the record is stored, but the answer gets lost; when it is sent again, the answer arrives
  '#erp-error', // the server stores the record, but the company's ERP refuses it
  '#withdrawn', // the record is listed, but withdrawn before it is downloaded
  '#still-prospect', // a prospect that has signed a contract does not become a customer yet
  // only in the notes of documents:
  '#remark', // the server takes the document, and adds a remark
  '#to-erp', // the document goes straight to the ERP
  '#copy', // the same, and the answer contains the ERP's complete copy
  '#resync', // the app has to download the document again
  '#not-allowed', // the user may not send documents
  '#no-files', // the server refuses all files of the document
] as const;

/** Whether a note or title contains one of these words. */
export const asksFor = (word: (typeof words)[number], text: unknown): boolean => String(text).includes(word);

const waiting = perDevice(() => new Set<string>());

/** Whether a device does something for the first time. After the second time this begins anew, so that it can be tried again. */
export function isFirstTime(uuid: string, thing: string): boolean {
  const things = waiting(uuid);
  if (things.delete(thing)) return false;
  things.add(thing);
  return true;
}

/** Stores a record, unless its text contains one of the words: `heeding(who, sent.note, `prospect ${sent.id_qel}`, () => register(sent, who))`. */
export function heeding<T>({ uuid }: { uuid: string }, text: unknown, record: string, take: () => T): T {
  if (asksFor('#refuse', text)) throw new Refusal('Richiesta rifiutata');
  const reply = take();
  if (asksFor('#lost', text) && isFirstTime(uuid, record)) throw new LostAnswer(`The answer about ${record} is lost`);
  return reply;
}
