/** The records of each key, in their order. */
export function groupedBy<T, Key>(records: readonly T[], keyOf: (record: T) => Key): Map<Key, T[]> {
  const groups = new Map<Key, T[]>(records.map((record) => [keyOf(record), []]));
  for (const record of records) groups.get(keyOf(record))!.push(record);
  return groups;
}
