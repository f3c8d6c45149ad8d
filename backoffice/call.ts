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

/** What every call names: the device, and the company, mostly with the time since which it wants the changes. */
export interface Request { readonly uuid: string; readonly aziende: string | number }

/** Whose company a call is about, and how large it is. */
export interface Who { readonly uuid: string; readonly company: number; readonly size: Size }

/** The company that a call is about, and since when it wants the changes: 0 stands for everything. */
export function companyOf({ uuid, aziende }: Request, { size }: Visit): Who & { since: number } {
  const [, company, since = '0'] = /^(\d+)_?(?:\|(\d+))?_?$/.exec(String(aziende))!;
  return { uuid, size, company: Number(company), since: since === '1000' ? 0 : Number(since) };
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
