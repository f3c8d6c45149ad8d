import type { Size } from './company.ts';

/** What a call may ask for besides its payload. */
export interface Visit { readonly token: string; readonly size: Size }

/**
 * One call: it answers a POST with a record or a GET with a list, which lie under the root; without a root the record is the whole reply.
 * A function names the fields of the payload that it reads: `post: ({ id_giro_t }: { id_giro_t: number }) => …`.
 */
export interface Call {
  readonly root: string;
  /** Needs no login. */
  readonly open?: true;
  post?(payload: object, visit: Visit): object;
  get?(payload: object, visit: Visit): object[];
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
