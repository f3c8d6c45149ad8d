import type { VsgAnasogRow } from '#database/rows.ts';

/** S customer or supplier, P prospect, C contact person, U user. */
export type Kind = 'S' | 'P' | 'C' | 'U';

/** Someone of the address book, with the name of whom a contact person belongs to. */
export interface Person extends Omit<VsgAnasogRow, 'id' | 'tipo'> {
  readonly id: number;
  readonly tipo: Kind;
}

/** A customer's `id_sogg`, everyone else's `id_qel`. */
export const idOf = ({ tipo, id_sogg, id_qel }: Pick<Person, 'tipo' | 'id_sogg' | 'id_qel'>): string => String(tipo === 'S' ? id_sogg : id_qel);

/** The next visit to a customer, as a visit round adds it to him. */
export interface Visit {
  /** Its day, as that date's midnight in UTC. */
  readonly prossima_data_mill: number;
  /** 1 when it was made. */
  readonly selezionato: 1 | null;
  /** The consignee whom it is at, with his name and code; null when it is at the customer's own place. */
  readonly id_destinatario: string | null;
  readonly rag_dest?: string | null;
  readonly cod_dest?: string | null;
}
