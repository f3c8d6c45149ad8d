// Where a list gets its records from, page by page. Another search is another source.

export interface Source<T> {
  /** The tables that the records come from: the list follows their changes. */
  readonly tables: readonly string[];
  /** Up to `limit` records, from `offset` on. Their order ends with a unique key, or records repeat and vanish between pages. */
  page(offset: number, limit: number): Promise<T[] | ServerPage<T>>;
}

/** A page as long as the server makes it: it says itself whether more will follow. */
export interface ServerPage<T> { readonly records: T[]; readonly last: boolean }

/** A source that knows its pages by their number, from 0 on. */
export function numberedPages<T>(load: (page: number) => Promise<ServerPage<T>>): Source<T> {
  const numbers = new Map<number, number>(); // the page that follows so many records
  return {
    tables: [],
    async page(offset) {
      let number = offset === 0 ? 0 : numbers.get(offset)!;
      let page;
      do page = await load(number++); while (page.records.length === 0 && !page.last);
      numbers.set(offset + page.records.length, number);
      return page;
    },
  };
}

/** A page of a source, and whether more will follow. */
export async function pageOf<T>(source: Source<T>, offset: number, limit: number): Promise<ServerPage<T>> {
  const page = await source.page(offset, limit);
  return Array.isArray(page) ? { records: page, last: page.length < limit } : page;
}

/** All records of a source, those of the pages to come, too: `new Set((await allOf(source)).map(({ id }) => id))` selects them. */
export async function allOf<T>(source: Source<T>): Promise<T[]> {
  const all: T[] = [];
  for (;;) {
    const { records, last } = await pageOf(source, all.length, Number.MAX_SAFE_INTEGER);
    all.push(...records);
    if (last) return all;
  }
}
