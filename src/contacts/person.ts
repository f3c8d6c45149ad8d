import type { VsgAnasogRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

/** S customer or supplier, P prospect, C contact person, U user. */
export type Kind = 'S' | 'P' | 'C' | 'U';

/** A person of the address book. A contact person also has the name of its customer or prospect. */
export interface Person extends Omit<VsgAnasogRow, 'id' | 'tipo'> {
  readonly id: number;
  readonly tipo: Kind;
}

/** The `id_sogg` of a customer, or the `id_qel` of anyone else. */
export const idOf = ({ tipo, id_sogg, id_qel }: Pick<Person, 'tipo' | 'id_sogg' | 'id_qel'>): string => String(tipo === 'S' ? id_sogg : id_qel);

/** The column with this id. */
export const idColumn = (kind: Kind): Query => (kind === 'S' ? sql`id_sogg` : sql`id_qel`);

/** The next visit to a customer, which a visit round adds to the customer. */
export interface Visit {
  /** The day of the visit, as midnight UTC of that date. */
  readonly prossima_data_mill: number;
  /** 1 when the visit was made. */
  readonly selezionato: 1 | null;
  /** The consignee that is visited, with its name and code. Null when the visit is at the customer's own address. */
  readonly id_destinatario: string | null;
  readonly rag_dest?: string | null;
  readonly cod_dest?: string | null;
}
