// What the stand-in server is made of.

/** How large the demo companies are. Each area says how many of its things that means. */
export type Size = 'small' | 'large';

/** One device's view of a company: it sees its own changes only. */
export interface Who { readonly uuid: string; readonly company: number; readonly size: Size }

/** Who calls, about which company, and since when he wants the changes: 0 stands for everything. */
export interface Caller extends Who { readonly since: number; readonly token: string }

/**
 * One call. A POST is answered with a record and a GET with a list, which lie under the root; without a root the record is the whole reply.
 * An upload is answered with a plain text; its payload has the fields of the form, too, and its `file`.
 * A function names the fields of the payload that it reads: `post: ({ id_giro_t }: { id_giro_t: number }) => …`.
 */
export interface Call {
  readonly root?: string;
  /** Needs no login. */
  readonly open?: true;
  post?(payload: object, caller: Caller): object;
  get?(payload: object, caller: Caller): object[];
  upload?(payload: object, caller: Caller): string;
}

/** Calls by their path. One that answers otherwise for each `area` of its payload has several: "res/mobile/RestMobile/getArts?area=classog". */
export type Calls = Readonly<Record<string, Call>>;

interface CompanyPart { readonly modules?: readonly string[]; readonly [field: string]: unknown }

/** What a subsystem adds to the server. */
export interface Area {
  readonly calls?: readonly Calls[];
  /** Its part of the record of each company: the modules that the company uses, and fields. */
  readonly companies?: readonly [first: CompanyPart, second: CompanyPart];
}

/** Thrown by a call: its text becomes the `errmsg` of the answer. */
export class Refusal extends Error {}

/** Thrown by a call that was carried out: nobody will know. */
export class LostAnswer extends Error {}

/** What the server remembers of each device, by its uuid: tests side by side don't disturb each other. */
export function perDevice<T>(initial: () => T): (uuid: string) => T {
  const all = new Map<string, T>();
  return (uuid) => {
    const known = all.get(uuid) ?? initial();
    all.set(uuid, known);
    return known;
  };
}

/** Puts together what several files say, each of something else. */
export function united<T>(parts: readonly Readonly<Record<string, T>>[]): Readonly<Record<string, T>> {
  const all: Record<string, T> = {};
  for (const [name, value] of parts.flatMap((part) => Object.entries(part))) {
    if (name in all) throw new Error(`Two files of the stand-in server have "${name}".`);
    all[name] = value;
  }
  return all;
}
