// Orders that were sent before. An answer may have been lost, and the office may have changed or deleted an order, or taken it to the ERP.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { ownQueues } from '#base/turns.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { typesOf } from '../configuration.ts';
import { documentFromServer } from '../online.ts';
import { isInErp } from '../rules/document.ts';
import { storeServerCopy } from '../storage/server-copy.ts';
import { isUnanswered, triedOrders } from '../storage/unanswered.ts';
import { subjectOf } from '../surroundings.ts';
import { downloadOfSubject, undelivered } from './download.ts';
import { refreshOrders } from './state.ts';

/** Sends or deletes an order once nobody else does: a notification lifts the mask, and the user can open the very order that is on its way. */
export const whenFree = ownQueues();

/** Whether the server may have an order that is not in the ERP yet, as far as the device knows. */
export const mayBeOnServer = (document: DocumentiRow): boolean => !isInErp(document) && (Boolean(document.id_mrv) || isUnanswered(document));

/** With whom the server may list an order: its customer, or still the prospect that this customer was when it was sent. */
function listedWith(document: DocumentiRow): readonly SubjectKey[] {
  const [subject, prospect] = [subjectOf(document), triedOrders.attempt(document.id_app)?.prospect];
  return prospect && subject.tipo === 'S' ? [subject, { tipo: 'P', id: prospect }] : [subject];
}

/** Asks the server what has become of such an order, and stores it. Returns whether the server has deleted the order. It fails if nobody can tell. */
export async function recogniseSent(db: Sql, document: DocumentiRow): Promise<boolean> {
  if (!mayBeOnServer(document)) return false;
  const { id_app, id_ditta, id_mrv } = document;
  const copy = id_mrv ? await documentFromServer(db, id_ditta!, `ic:${id_mrv}`) : undefined;
  let isGone = false;
  if (copy) {
    await storeServerCopy(db, copy, { types: await typesOf(id_ditta!) });
    await refreshOrders(db, [id_app]);
  } else {
    const subjects = listedWith(document);
    for (const subject of subjects) await downloadOfSubject(db, id_ditta!, subject); // this brings the ids that the device doesn't know
    const [now] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id_app}`);
    if (!id_mrv && now?.id_mrv && !isInErp(now)) return recogniseSent(db, now);
    const isInErpNow = now !== undefined && isInErp(now);
    const unknown = isInErpNow ? [] : (await Promise.all(subjects.map((subject) => undelivered(db, id_ditta!, subject, document.cod_doc)))).flat();
    if (unknown.length > 0) throw new Failure([text('mob.Doc_NotDelivered'), ...unknown].join(' ')); // one of them may be this order
    isGone = id_mrv !== null && !isInErpNow;
  }
  triedOrders.forget([id_app]);
  return isGone;
}
