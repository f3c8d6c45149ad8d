// The people to call about an event.
import { text } from '#base/texts.ts';
import { idExt_getContacts } from '#contacts/reach/fast-contacts.ts';
import { idSO_syncSingolaAnagrafica } from '#contacts/subject-sync/download.ts';
import type { Sql } from '#database/database.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import type { PlanningEventDetail } from './records.ts';
import { companyOf } from './server.ts';

/** Downloads the customer or prospect of an event, and shows how to reach it. The contact persons of the event come first. */
export async function idPla_mostraContattiEvento(db: Sql, { ditta, id_anag, tp_anag, contatti }: PlanningEventDetail): Promise<void> {
  const [company, kind, id] = [companyOf(ditta), tp_anag === 'P' ? 'P' : 'S', id_anag ?? ''] as const;
  await leavable(() => idSO_syncSingolaAnagrafica(db, { company, kind, id }));
  const chosen = new Set(contatti?.map(({ id_cont }) => id_cont));
  const ways = (await idExt_getContacts(db, kind, id, company))
    .map((way) => ({ ...way, sn_contatto_sel: Number(way.tipo) === 0 && chosen.has(String(way.id_anag)) ? 'S' : 'N' } as const));
  const chosenFirst = ways.toSorted((a, b) => b.sn_contatto_sel.localeCompare(a.sn_contatto_sel));
  await open('FastContactPanel', { ways: chosenFirst, titoloContattiSel: text('mob.Plan_ContattiEvento') });
}
