/*
 * Puts together the chosen contact ids of a case and the ways to reach its customer or prospect,
 * marks and sorts these ways, and hands them to the panel.
 */
import { step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idExt_getContacts } from '#contacts/reach/fast-contacts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { open } from '#ui/stack.ts';
import type { CaseListRow } from '../case.ts';

/** Shows how to reach the customer or prospect of a case. The contact persons that were chosen for the case come first. */
export async function idPra_mostraContattiPra(db: Sql, { id_pratica_t, id_ditta, id_soggetto, id_prospect }: CaseListRow): Promise<void> {
  const contacts = await db.select<{ id: number }>(sql`SELECT id_contatto AS id FROM pra_contatti WHERE id_pratica = ${id_pratica_t}`);
  const chosen = new Set(contacts.map(({ id }) => String(id)));
  // A prospect goes before a customer if a case has both ids. With contact 12 chosen, a way with
  // tipo 0 and id_anag 12 gets S, and one with another tipo gets N.
  const ways = (await step('CNTPR', id_prospect ? idExt_getContacts(db, 'P', id_prospect, id_ditta!) : idExt_getContacts(db, 'S', id_soggetto!, id_ditta!)))
    .map((way) => ({ ...way, sn_contatto_sel: Number(way.tipo) === 0 && chosen.has(String(way.id_anag)) ? 'S' : 'N' } as const));
  // Comparing b with a puts S before N. The sort is stable, so both groups keep their order.
  await open('FastContactPanel', { ways: ways.toSorted((a, b) => b.sn_contatto_sel.localeCompare(a.sn_contatto_sel)), titoloContattiSel: text('mob.Pra_ContattiPratica') });
}
