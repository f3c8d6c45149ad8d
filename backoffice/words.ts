// What can go wrong with a single record: a word in its note or title asks for it, so that it can be tried in the running app, too.
import { LostAnswer, perDevice, Refusal } from './call.ts';

const words = [
  '#refuse', // the server doesn't take it
  '#lost', // it was taken, but the answer is lost; when it is sent again, the answer arrives
  '#erp-error', // the server takes it, but the company's own system doesn't
] as const;

/** Whether a note or title has one of these words. */
export const asksFor = (word: (typeof words)[number], text: unknown): boolean => String(text).includes(word);

const waiting = perDevice(() => new Set<string>());

/** True and false by turns, for each device and thing. */
export function isFirstTime(uuid: string, thing: string): boolean {
  const things = waiting(uuid);
  if (things.delete(thing)) return false;
  things.add(thing);
  return true;
}

/** Takes one record, unless its text asks for something else: `heeding(who, sent.note, `prospect ${sent.id_qel}`, () => register(sent, who))`. */
export function heeding<T>({ uuid }: { uuid: string }, text: unknown, record: string, take: () => T): T {
  if (asksFor('#refuse', text)) throw new Refusal('Richiesta rifiutata');
  const reply = take();
  if (asksFor('#lost', text) && isFirstTime(uuid, record)) throw new LostAnswer(`The answer about ${record} is lost`);
  return reply;
}
