// What the subsystems keep of the people in the address book.
import type { Sql } from '#database/database.ts';

/** A customer or supplier by its `id_sogg`, or a prospect by its `id_qel`. */
export interface SubjectKey { readonly tipo: 'S' | 'P'; readonly id: string | number }

/** What the address book asks a subsystem whose records name customers or prospects: its file `of-person.ts` exports these. */
export interface OfPerson {
  /** Which of these customers or prospects have something that was not sent yet. They stay on the device. */
  unsentOf(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]>;
  /** The prospects that are named by anything of a company. */
  namedProspects(db: Sql, company: number): Promise<number[]>;
  /** Gives what names a prospect to the customer that it has become, or to the same prospect under its new id. */
  follow(db: Sql, company: number, prospect: number, now: SubjectKey): Promise<void>;
  /** Removes what belongs to a customer or prospect that the server no longer knows. */
  remove?(db: Sql, company: number, subject: SubjectKey): Promise<void>;
}
