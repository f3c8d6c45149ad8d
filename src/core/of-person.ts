// The functions that the address book needs from subsystems with data about customers or prospects.
import type { Sql } from '#database/database.ts';

/** A customer or supplier by its `id_sogg`, or a prospect by its `id_qel`. */
export interface SubjectKey { readonly tipo: 'S' | 'P'; readonly id: string | number }

/** The file `of-person.ts` of each such subsystem exports these functions. */
export interface OfPerson {
  /** Finds those of the given customers or prospects that have unsent data. They stay on the device. */
  unsentOf(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]>;
  /** Finds the prospects that have any data in a company. */
  namedProspects(db: Sql, company: number): Promise<number[]>;
  /** Moves the data of a prospect to the customer that it has become, or to the prospect's new id. */
  follow(db: Sql, company: number, prospect: number, now: SubjectKey): Promise<void>;
  /** Deletes the data of a customer or prospect that the server no longer has. */
  remove?(db: Sql, company: number, subject: SubjectKey): Promise<void>;
}
