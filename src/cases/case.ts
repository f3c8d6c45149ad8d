// What the parts of this subsystem know of a case.
import type { PratichePrecompilateRow, PraticheRRow, PraticheTRow } from '#database/rows.ts';

/** A step of a case. */
export interface CaseStep extends PraticheRRow {
  /** Whether the workflow allows to go on from here without a connection. It is null if the case follows no workflow. */
  readonly offline: 'S' | 'N' | null;
}

/** A stored case with some columns of its active step, which are null if it has none. */
export interface CaseListRow extends PraticheTRow,
  Readonly<Pick<PraticheRRow, 'id_gruppo_lavoro' | 'descr_gruppo_lavoro' | 'id_utente_incaricato' | 'descr_utente_incaricato' | 'titolo_wf_r'>> {
  /** The name of the customer or prospect. */
  readonly rag_soc: string;
  /** The number of unsent changes to the head. */
  readonly modifiche: number;
}

/** What a call needs to name a case: its id on the server, and its company. */
export type CaseKey = Pick<CaseListRow, 'id_pratica_t' | 'id_ditta'>;

/** The names in a column that has them as "Rossi;Bianchi". */
export const namesIn = (column: string | null | undefined): string[] => (column ?? '').split(';').map((name) => name.trim()).filter(Boolean);

/** The entries for a new case. A template has the same columns. */
export type CaseDraft = Partial<Omit<PratichePrecompilateRow, 'id_precompilata' | 'nome_precompilata'>>;
