import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { follow } from '../belongings.ts';
import { datiSog, idExt_caricaInfoComSogPerId } from '../subject.ts';
import { readTerms } from '../terms.ts';

type Id = string | number | null;

interface Reply {
  /** The user may not send him. */
  readonly errmsg_noauth: string;
  /** The id that the server gave the prospect. */
  readonly idmrv: Id;
  /** The customer that the back office has made of him, and his code. */
  readonly idsogg: Id;
  readonly codsogg: string;
}

const failure = (reason: string, cause?: Error): Failure => new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( ${reason} )`, { cause });

/**
 * Sends a prospect of the current company, by his `id_qel`, and answers with who he is from then on: what names him names him so, too.
 * After a lost answer he is sent again, and the server knows him by the device and his negative id.
 */
export async function idP_spedisciProspectToMrv(db: Sql, prospect: number): Promise<SubjectKey> {
  const company = getIdDitta();
  const [row] = await db.select<AnasogRow>(sql`SELECT * FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND id_qel = ${prospect}`);
  if (!row) throw new Failure(`${text('mob.G_ErrSogNonInAnag')} (id: ${prospect} - P - 0)`);
  const { idsgg } = await readTerms(db, company, 'P', prospect);
  const sogg = [{ ...row, ...(idsgg && { idsogrif: idsgg }) }];
  const reply = await callServer<Reply>(db, 'res/mobile/RestMobile/putSogg', { aziende: String(company), sogg }, 'redoc')
    .catch((error: ServerError) => { throw failure(`${error.refused ? error.status : 'INSPROSP'} - ${error.message}`, error); });
  const now = identityIn(reply);
  await db.transaction(async (db) => {
    await follow(db, company, prospect, now);
    await (now.tipo === 'S' ? becomeCustomer(db, row, now.id, reply.codsogg) : becomeKnown(db, row, now.id));
  }).catch(worded((reason) => `Error processing SQL (4): ${reason}`));
  const subject = datiSog.value;
  if (subject?.tipo === 'P' && subject.id_qel === prospect && subject.id_az_mrv === company) await idExt_caricaInfoComSogPerId(db, now.id, now.tipo);
  return now;
}

/** Who the prospect is to the server. Without an id it has not taken him. */
function identityIn({ errmsg_noauth, idmrv, idsogg }: Partial<Reply>): SubjectKey {
  if (errmsg_noauth) throw failure(errmsg_noauth);
  if (isGiven(idsogg)) return { tipo: 'S', id: idsogg };
  if (isGiven(idmrv)) return { tipo: 'P', id: Number(idmrv) };
  throw failure('NO_RESP');
}

const isGiven = (id?: Id): id is string | number => Boolean(id) && id !== '0';

/** After a lost answer the address book may have brought him already, under his new id. */
async function becomeKnown(db: Sql, { id, id_az_mrv: company, id_qel: before }: AnasogRow, now: string | number): Promise<void> {
  if (now !== before) {
    await db.run(sql`DELETE FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND id_qel = ${now}`);
    await db.run(sql`DELETE FROM info_com WHERE id_ditta = ${company} AND idProsp = ${now}`);
  }
  await db.run(sql`UPDATE anasog SET id_qel = ${now}, modificato = 0 WHERE id = ${id}`);
  await db.run(sql`UPDATE info_com SET idProsp = ${now} WHERE id_ditta = ${company} AND idProsp = ${before}`);
}

/** His terms come with the next address book; a customer who is there already has them. */
async function becomeCustomer(db: Sql, { id, id_az_mrv: company, id_qel: before }: AnasogRow, now: string | number, code = ''): Promise<void> {
  await db.run(sql`DELETE FROM info_com WHERE id_ditta = ${company} AND idProsp = ${before}`);
  const known = await db.select(sql`SELECT id FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND id_sogg = ${String(now)}`);
  if (known.length > 0) await db.run(sql`DELETE FROM anasog WHERE id = ${id}`);
  else {
    await db.run(sql`
      UPDATE anasog SET tipo = 'S', tp_sog = 'C', cod_tp_sog = 'C', id_sogg = ${String(now)}, cod_sog = ${code}, id_qel = 0, modificato = 0,
        provincia = substr(provincia, 3) -- a prospect's begins with the country
      WHERE id = ${id}`);
  }
}
