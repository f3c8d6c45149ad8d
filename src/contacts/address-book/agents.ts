import { step } from '#base/failure.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { Options } from '#ui/fields/select-field.ts';

/** The agents of the current company, for the filter of the address book. */
export async function filterAgents(db: Sql): Promise<Options> {
  const agents = await step('AGE', db.select<{ codice: string; ragsoc: string }>(sql`
    SELECT codice, ragsoc FROM agenti WHERE id_ditta = ${getIdDitta()} ORDER BY ragsoc`));
  return agents.map(({ codice, ragsoc }) => [codice, `${codice} - ${ragsoc}`]);
}
