import { text } from '#base/texts.ts';
import { getIdDitta, idL_getDitte, settaAziendaDefault } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { choose } from '#ui/dialogs.ts';

/** Lets the user choose the company to work for. */
export async function create_lista_aziende(db: Sql): Promise<void> {
  const names = (await idL_getDitte(db)).map(({ id_az_mrv, descr }) => [id_az_mrv, descr]);
  const byId: Record<string, string> = Object.fromEntries(names); // an object lists numeric keys in ascending order
  const chosen = await choose(text('mob.G_Companies'), byId, String(getIdDitta()));
  if (chosen) await settaAziendaDefault(db, Number(chosen));
}
