import { stored } from '#base/shared.ts';
import type { ServerError } from './request.ts';

/** Notes which rows of a table were sent and have no answer yet. The server may have them, although they have none of its ids. */
export function triedRows(table: string) {
  const tried = stored<readonly number[]>(`tried_${table}`, []);
  const without = (keys: readonly number[]): readonly number[] => tried.value.filter((key) => !keys.includes(key));
  return {
    has: (key: number): boolean => tried.value.includes(key),
    /** Sends rows, given by their local keys, and stores the answer. Until that is done they count as tried, also after a restart of the app. */
    async sending(keys: readonly number[], send: () => Promise<void>): Promise<void> {
      tried.value = [...without(keys), ...keys];
      const refusal = await send().then(() => undefined, (error: ServerError) => {
        if (!error.refused) throw error;
        return error;
      });
      tried.value = without(keys);
      if (refusal) throw refusal;
    },
  };
}
