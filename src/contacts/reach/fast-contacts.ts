// Phone numbers and mail addresses of people, to call or write at once.
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { open } from '#ui/stack.ts';
import type { Kind, Person } from '../person.ts';
import { idRubr_cleanResultContatti, type Way } from './rules/ways.ts';

/**
 * The ways to reach a customer by its `id_sogg`, or a prospect or user by its `id_qel`, and those who work for it in this company.
 * A contact person is given by the id of its row, and has only its own.
 */
export async function idExt_getContacts(db: Sql, kind: Kind, id: string | number, company: number): Promise<Way[]> {
  const whose = kind === 'C' ? sql`id_dato = ${id}` : sql`tipo_s = ${kind} AND ${kind === 'S' ? sql`w.manager_id_json_sog` : sql`w.manager_id_json`} = ${id}`;
  const name = sql`trim(concat_ws(' ', nullif(trim(rag_soc_1), '--'), nullif(trim(rag_soc_2), '--')))`;
  return idRubr_cleanResultContatti(await db.select(sql`
    SELECT w.*, iif(tipo_dato = '0nome' AND p.tipo IN ('S', 'P'), ${name}, dato) AS dato -- the view has the surname of people first, and so the second line of others
    FROM vsg_contatti w CROSS JOIN anasog p ON p.id = id_dato -- in this order, or everybody would be read
    WHERE ${whose} AND p.id_az_mrv = ${company} ORDER BY w.tipo DESC, nome, id_dato, tipo_dato`));
}

/** Offers to call a person of the address book or to write to it. */
export async function idExt_FastContactOpenPopup(db: Sql, person: Person): Promise<void> {
  const { tipo, id, id_sogg, id_qel, id_az_mrv, manager_id_json: prospect, manager_id_json_sog: customer } = person;
  const waysTo = (kind: Kind, id: string | number): Promise<Way[]> => idExt_getContacts(db, kind, id, id_az_mrv!);
  if (tipo !== 'C') {
    await open('FastContactPanel', { ways: await waysTo(tipo, (tipo === 'S' ? id_sogg : id_qel)!) });
    return;
  }
  const owner = customer && customer !== '0' ? await waysTo('S', customer) : prospect ? await waysTo('P', prospect) : [];
  await open('FastContactPanel', { ways: await waysTo('C', id), owner });
}
