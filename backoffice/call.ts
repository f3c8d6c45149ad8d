// The parts of the stand-in server.
import type { Switches } from './switches.ts';

/** The size of the demo companies. Each area decides how many records this means. */
export type Size = 'small' | 'large';

/** A company as one device sees it: each device sees only its own changes. */
export interface Who { readonly uuid: string; readonly company: number; readonly size: Size }

/** The device that calls, its company, and the time since which it wants the changes; 0 means everything. */
export interface Caller extends Who, Pick<Switches, 'isOn' | 'address'> { readonly since: number; readonly token: string }

/**
 * One call. The answer to a POST is a record, and that to a GET is a list. They are under `root`; without a root the record is the whole reply.
 * The answer to an upload is a plain text, and its payload has the fields of the form and the `file`.
 * A function declares the fields of the payload that it reads: `post: ({ id_giro_t }: { id_giro_t: number }) => …`.
 */
export interface Call {
  readonly root?: string;
  /** Whether the call works without a login. */
  readonly open?: true;
  post?(payload: object, caller: Caller): object;
  get?(payload: object, caller: Caller): object[];
  upload?(payload: object, caller: Caller): string;
}

/** Calls by their path. If the answer depends on the `area` or `opec` in the payload, there is one entry for each: "res/mobile/RestMobile/getArts?area=classog". */
export type Calls = Readonly<Record<string, Call>>;

interface CompanyPart { readonly modules?: readonly string[]; readonly [field: string]: unknown }

/** The calls and data of a subsystem. */
export interface Area {
  readonly calls?: readonly Calls[];
  /** The subsystem's part of each company's record: the modules that the company uses, and fields. */
  readonly companies?: readonly [first: CompanyPart, second: CompanyPart, third?: CompanyPart];
}

/** Is thrown by a call that the server refuses. Its text becomes the `errmsg` of the answer. */
export class Refusal extends Error {}

/** Is thrown by a call that is carried out, but whose answer gets lost. */
export class LostAnswer extends Error {}

/** Data that the server keeps for each device, by its uuid, so that tests at the same time don't disturb each other. */
export function perDevice<T>(initial: () => T): (uuid: string) => T {
  const all = new Map<string, T>();
  return (uuid) => {
    const known = all.get(uuid) ?? initial();
    all.set(uuid, known);
    return known;
  };
}

const issued = perDevice(() => new Map<string, number>());

/** The next id of a series, which begins after `start`. It is never given a second time, not even when its record is deleted. */
export function nextId({ uuid }: Pick<Who, 'uuid'>, series: string, start: number): number {
  const id = (issued(uuid).get(series) ?? start) + 1;
  issued(uuid).set(series, id);
  return id;
}

/** Joins the entries of several files. The same entry in two files is an error. */
export function united<T>(parts: readonly Readonly<Record<string, T>>[]): Readonly<Record<string, T>> {
  const all: Record<string, T> = {};
  for (const [name, value] of parts.flatMap((part) => Object.entries(part))) {
    if (name in all) throw new Error(`Two files of the stand-in server have "${name}".`);
    all[name] = value;
  }
  return all;
}
