/** Where a publication is in the library: in an area, a part of it, and a part of that. */
export interface Place { readonly area?: string | undefined; readonly sot_area?: string | undefined; readonly sot_sot_area?: string | undefined }

/** The headings above a publication. Its level is that of the first part of its place that differs from the one before; 0 is an area. */
export interface Heading { readonly level: number; readonly title: string }

const levels = ['area', 'sot_area', 'sot_sot_area'] as const;

/** Adds to each publication the headings that are needed above it. */
export const withHeadings = <T extends Place>(entries: readonly T[]): (T & { readonly headings: readonly Heading[] })[] => entries.map((entry, i) => {
  const before = entries[i - 1];
  const first = before ? levels.findIndex((level) => entry[level] !== before[level]) : 0;
  const headings = first < 0 ? [] : levels.map((level, i) => ({ level: i, title: entry[level] ?? '' })).slice(first).filter(({ title }) => title);
  return { ...entry, headings };
});
