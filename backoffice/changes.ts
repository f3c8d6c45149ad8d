// What happens to the demo data while a test or a demonstration runs.
import { perDevice, type Who } from './call.ts';

interface Change<T> { readonly fields?: Partial<T>; readonly gone?: true }

/**
 * Records that can be changed, added and removed by their ids. Other devices don't see it.
 * `const prices = changeable<Price>(); prices.change(who, '10011', { fields: { val: 5 } })`
 */
export function changeable<T extends object>() {
  const changes = perDevice(() => new Map<string, Change<T> & { readonly time: number }>());
  const keyOf = ({ company }: Who, id: string): string => `${company}/${id}`;
  return {
    change(who: Who, id: string, { fields, gone }: Change<T>): void {
      const before = changes(who.uuid).get(keyOf(who, id));
      changes(who.uuid).set(keyOf(who, id), { fields: { ...before?.fields, ...fields } as Partial<T>, gone, time: Date.now() });
    },

    /** The time of the last change of each record that has changed, also of those that were removed. */
    times(who: Who): Map<string, number> {
      const start = keyOf(who, '');
      return new Map([...changes(who.uuid)].filter(([key]) => key.startsWith(start)).map(([key, { time }]) => [key.slice(start.length), time]));
    },

    isGone: (who: Who, id: string): boolean => changes(who.uuid).get(keyOf(who, id))?.gone ?? false,

    /** A record as it is now, given the one from the beginning. It is undefined if there is none. */
    now(who: Who, id: string, first?: T): T | undefined {
      const { fields, gone } = changes(who.uuid).get(keyOf(who, id)) ?? {};
      return gone || !(first ?? fields) ? undefined : { ...first, ...fields } as T;
    },
  };
}
