import { stored } from '#base/shared.ts';
import { mayHaveArrived } from './refusal.ts';

/**
 * Notes which rows of a table were sent and have no answer yet. The server may have them, although they have none of its ids. With each row stays what tells later
 * whether it has changed since, or what the server has made of it: `triedRows<number>('anasog')` keeps the `whenlog` that was sent.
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
