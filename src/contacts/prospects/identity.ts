// Who a prospect is once the server knows it: the same prospect under another id, or a customer.
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { follow } from '../belongings.ts';
import { storePeople, type PersonRecord } from '../record.ts';
import { datiSog, idExt_caricaInfoComSogPerId } from '../subject.ts';
import { removeTerms } from '../terms.ts';

interface Answer {
  readonly now: SubjectKey;
  /** The code of the customer. */
  readonly code?: string | undefined;
  /** The prospect as the server has it now. */
  readonly copy?: PersonRecord;
  /** The prospect was changed since it was sent: it keeps the change, which is still to be sent. */
  readonly changed?: boolean;
}

/** Takes over what the server says of a prospect. What names the prospect follows it, and so does who works for it at the moment. */
export async function takeIdentity(db: Sql, row: AnasogRow, { now, code, copy, changed = false }: Answer): Promise<void> {
  const { id_az_mrv: company, id_qel: before } = row;
  await db.transaction(async (db) => {
    await follow(db, company!, before!, now);
    await (now.tipo === 'S' ? becomeCustomer(db, row, now.id, code) : becomeKnown(db, row, now.id, changed));
    if (copy) await storePeople(db, [copy], company!);
  });
  const subject = datiSog.value;
  if (subject?.tipo === 'P' && subject.id_qel === before && subject.id_az_mrv === company) await idExt_caricaInfoComSogPerId(db, now.id, now.tipo);
}

/** After a lost answer the address book may have brought the prospect already, under its new id. */
async function becomeKnown(db: Sql, { id, id_az_mrv: company, id_qel: before }: AnasogRow, now: string | number, changed: boolean): Promise<void> {
  if (now !== before) {
    await db.run(sql`DELETE FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND id_qel = ${now}`);
    await removeTerms(db, company!, 'P', [now]);
  }
  await db.run(sql`UPDATE anasog SET id_qel = ${now}, modificato = ${changed ? 1 : 0} WHERE id = ${id}`);
  await db.run(sql`UPDATE info_com SET idProsp = ${now} WHERE id_ditta = ${company} AND idProsp = ${before}`);
}

/** The customer's terms come with the next address book; a customer that is there already has them. */
async function becomeCustomer(db: Sql, { id, id_az_mrv: company, id_qel: before }: AnasogRow, now: string | number, code = ''): Promise<void> {
  await removeTerms(db, company!, 'P', [before!]);
  const known = await db.select(sql`SELECT id FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND id_sogg = ${String(now)}`);
  if (known.length > 0) await db.run(sql`DELETE FROM anasog WHERE id = ${id}`);
  else {
    await db.run(sql`
      UPDATE anasog SET tipo = 'S', tp_sog = 'C', cod_tp_sog = 'C', id_sogg = ${String(now)}, cod_sog = ${code}, id_qel = 0, modificato = 0,
        provincia = substr(provincia, 3) -- a prospect's begins with the country
      WHERE id = ${id}`);
  }
}
