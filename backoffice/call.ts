import type { Size } from './company.ts';

/** One device's view of a company: it sees its own changes only. */
export interface Who { readonly uuid: string; readonly company: number; readonly size: Size }

/** Who calls, about which company, and since when he wants the changes: 0 stands for everything. */
export interface Caller extends Who { readonly since: number; readonly token: string }

/**
 * One call: it answers a POST with a record or a GET with a list, which lie under the root; without a root the record is the whole reply.
 * A function names the fields of the payload that it reads: `post: ({ id_giro_t }: { id_giro_t: number }) => …`.
 */
export interface Call {
  readonly root: string;
  /** Needs no login. */
  readonly open?: true;
  post?(payload: object, caller: Caller): object;
  get?(payload: object, caller: Caller): object[];
}

/** Thrown by a call: its text becomes the `errmsg` of the answer. */
export class Refusal extends Error {}

/** What the server remembers of each device, by its uuid: tests side by side don't disturb each other. */
export function perDevice<T>(initial: () => T): (uuid: string) => T {
  const all = new Map<string, T>();
  return (uuid) => {
    const known = all.get(uuid) ?? initial();
    all.set(uuid, known);
    return known;
  };
}
