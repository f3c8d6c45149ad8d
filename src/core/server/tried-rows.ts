import { stored } from '#base/shared.ts';
import { mayHaveArrived } from './refusal.ts';

/** What is noted of a row that the server may know already. */
export interface SentRow {
  /** The time of its last change. */
  readonly sent: number | null;
  /** What the server had of it before. There was nothing of a new row. */
  readonly before?: unknown;
}

/** Whether what the server has of a row is the missing answer: it has changed there since the row was sent, and the row has not changed here. The office may have corrected it meanwhile. */
export const isAnswer = (attempt: SentRow | undefined, lastChange: number | null, there: unknown): boolean =>
  attempt !== undefined && attempt.sent === lastChange && attempt.before !== there;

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
