// While a form is open, others may change the same record on the server.

/** What is stored of a record. */
export type Stored = Readonly<Record<string, unknown>>;

/** Puts what the user has changed on top of what the server has now. */
export type Changes = (edited: Stored, now: Stored) => Stored;

const listIn = (fields: Stored, name: string): readonly unknown[] => fields[name] as unknown[] | undefined ?? [];

/**
 * Notes what a form begins with. Fields of the same group make sense only together, and lists are compared entry by entry. `earlier` is what the server may still
 * have if it has never got what the form begins with.
 */
export function changesSince(before: Stored, groups: readonly (readonly string[])[] = [], earlier: readonly Stored[] = []): Changes {
  const known = [before, ...earlier]; // and what was sent: the server may have taken it although the answer was lost
  const isSame = (names: readonly string[], a: Stored, b: Stored): boolean => names.every((name) => (a[name] ?? '') === (b[name] ?? ''));

  /** What the server has, without what the user has removed, and then what he has added. */
  const list = (name: string, edited: Stored, now: Stored): unknown[] => {
    const has = (fields: Stored, entry: unknown): boolean => listIn(fields, name).includes(entry);
    const isOfOthers = (entry: unknown): boolean => !known.some((fields) => has(fields, entry));
    const kept = listIn(now, name).filter((entry) => has(edited, entry) || isOfOthers(entry));
    const added = listIn(edited, name).filter((entry) => !has(before, entry) && !has(now, entry));
    return [...kept, ...added];
  };

  return (edited, now) => {
    const merged = Object.keys({ ...now, ...edited }).map((name) => {
      if (Array.isArray(edited[name])) return [name, list(name, edited, now)];
      const group = groups.find((names) => names.includes(name)) ?? [name];
      const isOfOthers = isSame(group, edited, before) && !known.some((fields) => isSame(group, fields, now));
      return [name, (isOfOthers ? now : edited)[name]];
    });
    known.push(edited);
    return Object.fromEntries(merged) as Stored;
  };
}

/** What a version has otherwise than another one. An empty text and 0 are nothing. Of a group it is all fields or none. */
export function differing<T extends object>(version: T, other: Partial<T>, groups: readonly (readonly (keyof T)[])[] = []): Partial<T> {
  const differs = (name: keyof T): boolean => name in version && (version[name] || null) !== (other[name] || null);
  const groupOf = (name: keyof T): readonly (keyof T)[] => groups.find((names) => names.includes(name)) ?? [name];
  return Object.fromEntries(Object.entries(version).filter(([name]) => groupOf(name as keyof T).some(differs))) as Partial<T>;
}

/** Puts what the user has changed on top of what the server has now. The first of its `versions` that is known is the latest. Without any, all is his. */
export function combined<T extends Stored>(edited: T, now: T, versions: readonly (T | undefined)[], groups: readonly (readonly string[])[] = []): T {
  const [before, ...earlier] = versions.filter((version) => version !== undefined);
  return before ? changesSince(before, groups, earlier)(edited, now) as T : edited;
}
