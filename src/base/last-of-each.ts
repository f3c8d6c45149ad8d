/** Removes records whose key comes again later in the list: the last one counts. */
export const lastOfEach = <T, Key>(records: readonly T[], keyOf: (record: T) => Key): T[] =>
  [...new Map(records.map((record) => [keyOf(record), record])).values()];
