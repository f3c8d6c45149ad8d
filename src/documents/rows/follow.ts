// What happens to the rows of a document that is delivered on another date.
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { DocumentHeader } from '../header.ts';
import { isPricedAtDelivery } from '../rules/features.ts';
import { choosesPeriod, idO_calcolaDtConsegnaNuovaRiga } from './delivery.ts';
import type { PlainDraft } from './draft.ts';
import { idO_apriRighePerArticolo } from './open-stored.ts';
import { movedTo } from './reprice.ts';
import { changeStored } from './save-plain.ts';

/** Delivers the rows of a document on its date or, in periods, on the next one that is open for them. Their prices follow as if the user had changed each date. */
export async function followDelivery(db: Sql, header: DocumentHeader): Promise<void> {
  const { id_app, id_ditta, dt_cons } = header;
  const ofDocument = sql`id_testa_app = ${id_app}`;
  const depends = isPricedAtDelivery(header) || choosesPeriod(header);
  const rows = depends ? await db.select<{ id: number }>(sql`
    SELECT id_rigo_app AS id FROM documenti_r JOIN articoli USING (id_articolo) WHERE ${ofDocument} AND id_az_mrv = ${id_ditta}`) : [];
  await update(db, 'documenti_r', { dt_consegna: dt_cons }, sql`${ofDocument} AND id_rigo_app NOT IN ${oneOf(rows.map(({ id }) => id))}`);
  const moved = await Promise.all(rows.map(async ({ id }) => { // one after another they would wait for the database a thousand times
    const draft = await idO_apriRighePerArticolo(db, header, { row: id });
    return movedTo(db, header, draft, await dateFor(db, header, draft) ?? dt_cons!);
  }));
  for (const draft of moved) await changeStored(db, draft);
}

async function dateFor(db: Sql, header: DocumentHeader, { id_articolo: article, id_colore: colour = null, cod_tp_taglia, qta }: PlainDraft): Promise<number | null> {
  if (!choosesPeriod(header)) return null;
  return (await idO_calcolaDtConsegnaNuovaRiga(db, header, { article, colour, ...!cod_tp_taglia && { quantity: qta } })).dt_consegna;
}
