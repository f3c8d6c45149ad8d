import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { isNamed } from '../belongings.ts';
import { currentKey } from '../current-key.ts';
import { refreshSubject } from '../opened.ts';
import type { Person } from '../person.ts';
import { removeDetails } from '../remove.ts';

/** Deletes a prospect from the device, unless it has documents, cases or contracts. */
export async function removeProspect(db: Sql, { id, id_qel, id_az_mrv: company }: Person): Promise<void> {
  const prospect = await step('0', db.transaction(async (db) => {
    const now = currentKey({ tipo: 'P', id: id_qel! }, company!); // it may have been sent since its form was opened
    if (now.tipo === 'S' || await isNamed(db, company!, Number(now.id))) throw new Failure(text('mob.Rubr_ImpCancProspDocContr'));
    await db.run(sql`DELETE FROM anasog WHERE id = ${id}`);
    await removeDetails(db, company!, 'P', [String(now.id)]);
    return now;
  }));
  await refreshSubject(db, company!, prospect);
}
