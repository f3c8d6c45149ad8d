/** Records by their keys: of those with the same key the last one counts, in the place of the first. */
export const lastOfEach = <T, Key>(records: readonly T[], keyOf: (record: T) => Key): T[] =>
  [...new Map(records.map((record) => [keyOf(record), record])).values()];
