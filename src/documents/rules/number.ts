interface Numbered {
  /** The code of the season or year. */
  readonly season: string | number | null | undefined;
  readonly number: string | number | null | undefined;
  readonly suffix?: string | null | undefined;
}

/** The number of a document as the company writes it. The format names its parts: "E/N/S" gives 2026/15/B. */
export const documentNumber = ({ season, number, suffix }: Numbered, format: string): string =>
  (format || 'N').split('/').map((part) => ({ E: season, N: number, S: suffix })[part]).filter(Boolean).join('/');
