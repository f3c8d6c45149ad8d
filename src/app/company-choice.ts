import { text } from '#base/texts.ts';
import { getIdDitta, idL_getDitte, settaAziendaDefault } from '#core/company.ts';
import type { Sql } from '#database/database.ts';
import { choose } from '#ui/dialogs.ts';

/** Lets the user choose the company to work for. */
export async function create_lista_aziende(db: Sql): Promise<void> {
  const companies = await idL_getDitte(db);
  const names = companies.map(({ id_az_mrv: id, descr }) => [id, `${id === getIdDitta() ? '✓ ' : ''}${descr}`]); // by id: so are the keys of an object
  const chosen = await choose(text('mob.G_Companies'), Object.fromEntries(names) as Record<string, string>);
  if (chosen) await settaAziendaDefault(db, Number(chosen));
}
