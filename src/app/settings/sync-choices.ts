// The data that the settings screen shows and changes.
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

export interface SyncChoice { readonly id: number; readonly name: string; readonly syncro: string; readonly fixedUser: string | null }

/** The companies, and whether each is included in the synchronisation. */
export const syncChoices = (db: Sql): Promise<SyncChoice[]> => db.select(sql`
  SELECT id_az_mrv AS id, ifnull(descr, '') AS name, syncro, (SELECT valore FROM cfg_prop WHERE codice = 'UTEFI' AND id_az_mrv = a.id_az_mrv) AS fixedUser
  FROM aziende a ORDER BY id`);

/** The name of a company, and the agent that the user works as: "Demo Srl ( Agente : 12 Rossi )". */
export function nameWithAgent({ name, fixedUser }: SyncChoice): string {
  const [kind, code, agent = ''] = fixedUser?.split('_') ?? [];
  return kind === 'AGE' ? `${name} ( ${text('mob.G_Agente')} : ${code} ${agent} )` : name;
}

export async function includeInSync(db: Sql, company: number, on: boolean): Promise<void> {
  await db.run(sql`UPDATE aziende SET syncro = ${on ? 'S' : 'N'} WHERE id_az_mrv = ${company}`)
    .catch(worded((reason) => `${text('mob.G_ImpossibileAggiornareDati')} ( ${reason} )`));
}

/** Whether there are deadlines in any company. */
export const anyHasDeadlines = async (db: Sql): Promise<boolean> =>
  (await db.select(sql`SELECT id FROM cfg_prop WHERE codice = 'APPAT' AND valore = '_SURF' LIMIT 1`)).length > 0;
