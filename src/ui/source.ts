// The source of a list's records, which are read page by page. Another search is another source.

export interface Source<T> {
  /** The tables that the records are read from. The list is updated when they change. */
  readonly tables: readonly string[];
  /**
   * Up to `limit` records, starting at `offset`. They must be sorted by a unique key at last, otherwise records repeat or are missing between pages.
   * When the user leaves the list or searches anew, the signal is aborted: a page that takes long can end then.
   */
  page(offset: number, limit: number, signal?: AbortSignal): Promise<T[] | ServerPage<T>>;
  /** For tables whose changes concern only a few records. These are read again, and the list stays as it is. */
  readonly details?: Details<T> | undefined;
}

export interface Details<T> {
  readonly tables: readonly string[];
  /** Reads again those of the shown records that have changed. */
  changed(shown: readonly T[]): Promise<readonly T[]>;
}

/** A page whose length the server decides. It says whether it is the last one. */
export interface ServerPage<T> { readonly records: readonly T[]; readonly last: boolean }

/** A source whose records come all at once. */
export const onePage = <T>(tables: readonly string[], load: () => Promise<readonly T[]>): Source<T> =>
  ({ tables, page: async () => ({ records: [...await load()], last: true }) });

/** A source whose pages have numbers, starting with 0. If it is read again from the start, the answer has as many records as were read before. */
export function numberedPages<T>(load: (page: number) => Promise<ServerPage<T>>, tables: readonly string[] = []): Source<T> {
  const numbers = new Map<number, number>(); // the number of the next page, by the number of records before it
  return {
    tables,
    async page(offset, _, signal) {
      const wanted = offset === 0 ? Math.max(1, ...numbers.keys()) : 1;
      const records: T[] = [];
      let [number, last] = [offset && numbers.get(offset)!, false];
      while (records.length < wanted && !last && !signal?.aborted) {
        const page = await load(number++);
        records.push(...page.records);
        ({ last } = page);
      }
      numbers.set(offset + records.length, number);
      return { records, last };
    },
  };
}

/** Reads a page of a source, and whether it is the last one. */
export async function pageOf<T>(source: Source<T>, offset: number, limit: number, signal?: AbortSignal): Promise<ServerPage<T>> {
  const page = await source.page(offset, limit, signal);
  return Array.isArray(page) ? { records: page, last: page.length < limit } : page;
}

/** All records of a source, also those that are not loaded yet: `new Set((await allOf(source)).map(({ id }) => id))` selects them. */
export async function allOf<T>(source: Source<T>): Promise<T[]> {
  const all: T[] = [];
  for (;;) {
    const { records, last } = await pageOf(source, all.length, Number.MAX_SAFE_INTEGER);
    all.push(...records);
    if (last) return all;
  }
}
