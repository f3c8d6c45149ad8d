// What happens when an answer gets lost.
//
// A connection can break off after the server has taken a record and before its answer arrives. Then the device doesn't know whether the server has the record, and by
// which id. Sent again as a new one it would be there twice, and taken for sent it could be lost. So each record goes this way:
//
// 1. Before the request leaves, the attempt is noted, with what will tell later whether it has arrived: what was sent, and what the server had before.
// 2. If the request fails, `mayHaveArrived` in refusal.ts decides. A first attempt is forgotten if the server has refused it or never got it. Otherwise the note stays.
// 3. While the note is there, nobody takes the record for a new one: who changes, deletes or sends it reckons with the copy that the server may have.
//    The office may correct the same record: what differs from what was sent, the user has changed since.
// 4. Before it is sent again, its owner looks for that copy on the server. If there is one, the record takes its id and goes there as a change. If there is none, the record
//    is sent as new. If nobody can tell, the user is asked.
//
// Three things note attempts:
//
// - `triedRows` in this file, for the rows of a table. It outlives a restart of the app.
// - `createOnce` in create-once.ts, for what the device doesn't store. It lasts as long as the form that sends the record.
// - The column `err_trasf_mrv` of contracts. No call tells which contracts the server has, so the user is asked before one is sent again.
//
// This is where the server's copy is recognised:
//
// - orders: documents/exchange/recognise.ts, and in every download documents/storage/server-copy.ts
// - attachments of documents: documents/attachments.ts; those of cases and events, and signed forms: attachments/arrived.ts
// - files that the office asks for: attachments/requests.ts
// - prospects: contacts/prospects/lost-answers.ts
// - cases, changes of their heads, notes, steps: sent-cases.ts, head-edits.ts, notes.ts and steps.ts in cases/upload/
// - work on cases, and the documents made of it: late-changes.ts and unanswered.ts in installations/work/
// - activities: activities/save.ts
// - events and resources: planning/edit.ts, planning/resources/save.ts
// - questionnaires: the server recognises them itself, if they come with the same mark as before: questionnaires/in-use.ts
import { stored } from '#base/shared.ts';
import { mayHaveArrived } from './refusal.ts';

/** What is noted of a row that the server may know already. */
export interface SentRow {
  /** The time of its last change. */
  readonly sent: number | null;
}

/**
 * Notes which rows of a table were sent and have no answer yet. The server may have them, although they have none of its ids. With each row stays what tells later
 * whether it has changed since, or what the server has made of it: `triedRows<SentRow>('anasog')`.
 */
export function triedRows<Attempt>(table: string) {
  const tried = stored<Readonly<Record<number, Attempt>>>(`unanswered_${table}`, {});
  const keys = (): number[] => Object.keys(tried.value).map(Number);
  const forget = (forgotten: readonly number[]): void => {
    tried.value = Object.fromEntries(keys().filter((key) => !forgotten.includes(key)).map((key) => [key, tried.value[key]!]));
  };
  const note = (attempts: readonly (readonly [key: number, attempt: Attempt])[]): void => { tried.value = { ...tried.value, ...Object.fromEntries(attempts) }; };
  return {
    keys, note, forget,
    has: (key: number): boolean => key in tried.value,
    attempt: (key: number): Attempt | undefined => tried.value[key],
    /**
     * Sends rows, given by their local keys, and stores the answer. Until that is done they count as tried, also after a restart of the app. Of several attempts the
     * first one counts: of the others nobody knows whether they have arrived.
     */
    async sending<T>(attempts: readonly (readonly [key: number, attempt: Attempt])[], send: () => Promise<T>): Promise<T> {
      const news = attempts.filter(([key]) => !(key in tried.value));
      note(news);
      const result = await send().catch((error) => {
        if (mayHaveArrived(error)) note(news); // meanwhile somebody may have looked for them on the server in vain
        else forget(news.map(([key]) => key)); // the server may have the others since an earlier attempt
        throw error;
      });
      forget(attempts.map(([key]) => key));
      return result;
    },
  };
}
