// Readers for what the company's server sends. It leaves members out, sends "3" for 3 or 3 for "3", pads codes with blanks, and adds members that nobody
// knows. Behind a reader each value has its type, and whatever can't be read is missing:
// `const price = recordOf({ uni: needed(asCode), val: asAmount })` has the type `Read<typeof price>`, which is `{ uni: string; val?: Amount }`.
import type { Amount } from './amount.ts';
import { dayFromServer } from './dates.ts';
import { lastOfEach } from './last-of-each.ts';

/** Reads a value. It is undefined if nothing was sent, and the reader throws if the value can't be read. */
export type Reader<T> = (sent: unknown, odd: Odd) => T | undefined;
/** Is told which member can't be read or is missing, so that it or its record was left out, and gets an example. */
export type Odd = (member: string, example: string) => void;
export type Read<R> = R extends Reader<infer T> ? T : never;

class Unreadable extends Error {
  constructor(readonly sent: unknown, readonly member = '') {
    super();
  }
}

const excerpt = (sent: unknown): string => `${JSON.stringify(sent, (_, value) => (typeof value === 'string' ? value.slice(0, 15) : value as unknown))}`.slice(0, 90);

const isNothing = (sent: unknown): boolean => sent === undefined || sent === null || sent === '';

const plain = <T>(read: (text: string) => T | undefined): Reader<T> => (sent) => {
  if (isNothing(sent)) return undefined;
  if (typeof sent === 'object') throw new Unreadable(sent);
  return read(`${sent as string | number | boolean}`);
};

/** A value that is shown as it was written: an answer, a quantity, that of an attribute. */
export const asValue = plain((text) => text);

/** A text as somebody wrote it, also blanks at its ends. Some servers send the number 0 for one that is not set. */
export const asText: Reader<string> = (sent, odd) => (sent === 0 ? undefined : asValue(sent, odd));

/** An id or a code. Some become names of files, so that no system could store longer ones. */
export const asCode = plain((text) => {
  const code = text.trim();
  if (code.length > 200) throw new Unreadable(code);
  return code || undefined;
});

/** An id or a code where 0 stands for none. */
export const asId: Reader<string> = (sent, odd) => {
  const id = asCode(sent, odd);
  return id === '0' ? undefined : id;
};

/** A number that nobody reckons money with: an id, a time, a count. */
export const asNumber = plain((text) => {
  if (!text.trim()) return undefined;
  const value = Number(text);
  if (!Number.isFinite(value)) throw new Unreadable(text);
  return value;
});

/** A numeric id or a time where 0 stands for none. */
export const unlessZero: Reader<number> = (sent, odd) => asNumber(sent, odd) || undefined;

/** A price, a quantity, a discount. */
export const asAmount = asNumber as Reader<unknown> as Reader<Amount>;

/** A day. */
export const asDay: Reader<number> = (sent, odd) => {
  const time = asNumber(sent, odd);
  return time && dayFromServer(time);
};

/** One of several codes: `among('I', 'M', 'C')`. */
export const among = <Code extends string>(...codes: readonly Code[]): Reader<Code> => plain((text) => {
  const code = text.trim().toUpperCase();
  if (code && !codes.includes(code as Code)) throw new Unreadable(text);
  return code as Code || undefined;
});

export const asFlag = among('S', 'N');

/** Whether something is so. Servers write true, 1 or "S" for it. */
export const asTruth = plain((text) => !['', '0', 'N', 'FALSE'].includes(text.trim().toUpperCase()));

/** Whatever was sent, unread. */
export const asSent: Reader<unknown> = (sent) => sent ?? undefined;

type Needed<T> = Reader<T> & { readonly isNeeded: true };

/** A record without this member is left out. */
export const needed = <T>(read: Reader<T>): Needed<T> => Object.assign<Reader<T>, { isNeeded: true }>((sent, odd) => read(sent, odd), { isNeeded: true });

/** A member that is this value if nothing was sent. */
export const orElse = <T>(read: Reader<T>, otherwise: T): Needed<T> => needed((sent, odd) => read(sent, odd) ?? otherwise);

export type Fields = Readonly<Record<string, Reader<unknown>>>;
export type RecordOf<F extends Fields> =
  { readonly [Member in keyof F as F[Member] extends Needed<unknown> ? Member : never]: Read<F[Member]> } &
  { readonly [Member in keyof F as F[Member] extends Needed<unknown> ? never : Member]?: Read<F[Member]> | undefined };

const isRecord = (sent: unknown): sent is Readonly<Record<string, unknown>> => typeof sent === 'object' && sent !== null && !Array.isArray(sent);

/** A record with these members. Others are left out. */
export function recordOf<F extends Fields>(fields: F): Reader<RecordOf<F>> {
  const members = Object.entries(fields).map(([name, read]) => ({ name, read, isNeeded: 'isNeeded' in read }));
  return (sent, odd) => {
    if (isNothing(sent)) return undefined;
    if (!isRecord(sent)) throw new Unreadable(sent);
    const record: Record<string, unknown> = {};
    for (const { name, read, isNeeded } of members) {
      let value: unknown;
      try {
        value = read(sent[name], odd);
      } catch (error) {
        if (!(error instanceof Unreadable)) throw error;
        if (isNeeded) throw new Unreadable(sent, name);
        odd(name, `${excerpt(sent[name])} in ${excerpt(sent)}`);
      }
      if (value !== undefined) record[name] = value;
      else if (isNeeded) {
        if (Object.values(sent).every((other) => other === null || other === '')) return undefined; // an empty reply can be a list with one empty record
        throw new Unreadable(sent, name);
      }
    }
    return record as RecordOf<F>;
  };
}

/** Only the members that these fields declare, for a table that has columns with the same names. */
export const only = <F extends Fields>(record: Partial<RecordOf<F>>, fields: F): Partial<RecordOf<F>> =>
  Object.fromEntries(Object.keys(fields).map((member) => [member, record[member as keyof RecordOf<F>]])) as Partial<RecordOf<F>>;

/** The same for a table in which 0 stands for none, like a missing value. */
export const onlyFilled = <F extends Fields>(record: Partial<RecordOf<F>>, fields: F) =>
  Object.fromEntries(Object.entries(only(record, fields)).map(([member, value]) => [member, value || null])) as { readonly [Member in keyof F]: Read<F[Member]> | null };

/** What can be read of a list. Of records that are the same in these members only the last one counts: `listOf(price, 'uni')`. Those that have none of them, or only 0, all count. */
export const listOf = <T>(read: Reader<T>, ...key: readonly (keyof T)[]): Reader<readonly T[]> => (sent, odd) => {
  if (isNothing(sent)) return undefined;
  if (!Array.isArray(sent)) throw new Unreadable(sent);
  const records = sent.map((one) => readOrLeave(read, one, odd)).filter((record): record is T => record !== undefined);
  const keyOf = (record: T): unknown => (key.some((member) => record[member]) ? key.map((member) => record[member]).join('\n') : record);
  return key.length > 0 ? lastOfEach(records, keyOf) : records;
};

/** Values by ids or codes. */
export const mapOf = <T>(read: Reader<T>): Reader<Readonly<Record<string, T>>> => (sent, odd) => {
  if (isNothing(sent)) return undefined;
  if (Array.isArray(sent) && sent.length === 0) return {}; // some servers write an empty record like an empty list
  if (!isRecord(sent)) throw new Unreadable(sent);
  const entries = Object.entries(sent).map(([key, value]) => [key, readOrLeave(read, value, odd)] as const);
  return Object.fromEntries(entries.filter((entry): entry is [string, T] => entry[1] !== undefined));
};

/** Parses JSON. Some servers write a text as the user has typed it, with line breaks or other control characters that JSON doesn't allow. */
export function parseJson(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    let isInText = false;
    return JSON.parse(json.replace(/\\.|"|\p{Cc}/gsu, (found) => {
      if (found === '"') isInText = !isInText;
      return isInText && found < ' ' ? JSON.stringify(found).slice(1, -1) : found;
    }));
  }
}

/** A text that contains something as JSON. */
export const jsonOf = <T>(read: Reader<T>): Reader<T> => (sent, odd) => {
  if (typeof sent !== 'string') return read(sent, odd);
  try {
    return read(sent.trim() ? parseJson(sent) : undefined, odd);
  } catch {
    throw new Unreadable(sent);
  }
};

/** Reads a value of a list or of a reply. What can't be read is reported and left out. */
export function readOrLeave<T>(read: Reader<T>, sent: unknown, odd: Odd): T | undefined {
  try {
    return read(sent, odd);
  } catch (error) {
    if (!(error instanceof Unreadable)) throw error;
    odd(error.member, excerpt(error.sent));
    return undefined;
  }
}
