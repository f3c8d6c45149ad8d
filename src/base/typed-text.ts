/** Searches texts for what a user has typed, as `database/text-search.ts` does: capitals, the kind of an apostrophe and the number of blanks between words don't count. */
export function holding(typed: string): (text: string) => boolean {
  const wanted = plain(typed);
  return (text) => plain(text).includes(wanted);
}

const plain = (text: string): string => text.trim().replace(/\s+/g, ' ').replaceAll('’', "'").normalize().toUpperCase();
