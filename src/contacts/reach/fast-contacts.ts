// How people can be reached: their numbers and addresses.
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { open } from '#ui/stack.ts';
import type { Kind, Person } from '../person.ts';
import { nameLines } from '../rules/person-text.ts';
import { idRubr_cleanResultContatti, type Way } from './rules/ways.ts';

/**
 * The ways to reach a customer by his `id_sogg`, or a prospect or user by his `id_qel`, and those who work for him.
 * Of a contact person, by the id of his row, only his own. Who is known in several companies is there once.
 */
export async function idExt_getContacts(db: Sql, kind: Kind, id: string | number): Promise<Way[]> {
  const whose = kind === 'C' ? sql`id_dato = ${id}` : sql`tipo_s = ${kind} AND ${kind === 'S' ? sql`manager_id_json_sog` : sql`manager_id_json`} = ${id}`;
  return idRubr_cleanResultContatti(await db.select(sql`SELECT * FROM vsg_contatti WHERE ${whose} ORDER BY tipo DESC, nome, id_dato, tipo_dato`));
}

/** Offers to call somebody of the address book or to write to him. */
export async function idExt_FastContactOpenPopup(db: Sql, person: Person): Promise<void> {
  const { tipo, id, id_sogg, id_qel, manager_id_json: prospect, manager_id_json_sog: customer, manager_name } = person;
  if (tipo !== 'C') {
    const ways = await idExt_getContacts(db, tipo, (tipo === 'S' ? id_sogg : id_qel)!);
    await open('FastContactPanel', { ways: tipo === 'U' ? ways : named(ways, nameLines(person).join(' ').trim()) });
    return;
  }
  const owner = customer && customer !== '0' ? await idExt_getContacts(db, 'S', customer) : prospect ? await idExt_getContacts(db, 'P', prospect) : [];
  await open('FastContactPanel', { ways: await idExt_getContacts(db, 'C', id), owner: named(owner, manager_name) });
}

/** The first row is the name of a company: the table has its second line before the first. */
const named = ([company, ...ways]: readonly Way[], dato: string | null): Way[] => (company ? [{ ...company, dato }, ...ways] : []);
