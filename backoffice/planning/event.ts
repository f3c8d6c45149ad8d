export interface DemoEvent {
  readonly id: number;
  readonly dtIni: number;
  readonly dtFin?: number;
  /** With times (D), all day (I), or on a day without times (N). */
  readonly orario: 'D' | 'I' | 'N';
  readonly cod_tipo: string;
  readonly id_caus: number;
  readonly id_scaus?: number | null;
  readonly cod_pianif: string;
  readonly titolo: string;
  readonly descr?: string;
  /** A customer (S) or prospect (P). */
  readonly subject?: readonly [kind: 'S' | 'P', id: string];
  readonly utenti: readonly string[];
  readonly gruppi: readonly string[];
  readonly risorse: readonly string[];
  readonly contatti: readonly string[];
  readonly visual: 0 | 1 | 2;
  /** An exception, such as a holiday. */
  readonly ecc?: 'S';
  /** Whether the calendars of the other company show it, too. */
  readonly everywhere?: true;
  /** The fields that are only stored and shown. */
  readonly more?: Readonly<Record<string, unknown>>;
}
