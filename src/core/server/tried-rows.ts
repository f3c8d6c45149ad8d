import { stored } from '#base/shared.ts';
import { mayHaveArrived } from './refusal.ts';

/** Notes which rows of a table were sent and have no answer yet. The server may have them, although they have none of its ids. */
export function triedRows(table: string) {
  const tried = stored<readonly number[]>(`tried_${table}`, []);
  const without = (keys: readonly number[]): readonly number[] => tried.value.filter((key) => !keys.includes(key));
  return {
    has: (key: number): boolean => tried.value.includes(key),
    /** Sends rows, given by their local keys, and stores the answer. Until that is done they count as tried, also after a restart of the app. */
    async sending<T>(keys: readonly number[], send: () => Promise<T>): Promise<T> {
      const news = keys.filter((key) => !tried.value.includes(key));
      tried.value = [...tried.value, ...news];
      const result = await send().catch((error) => {
        if (!mayHaveArrived(error)) tried.value = without(news); // the server may have the others since an earlier attempt
        throw error;
      });
      tried.value = without(keys);
      return result;
    },
  };
}
