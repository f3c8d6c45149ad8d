import { Failure, worded } from '#base/failure.ts';
import { asCode, asId, asNumber, asText, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { readTerms } from '../terms.ts';
import { takeIdentity } from './identity.ts';
import { answered, expectAnswer, isUnanswered, prospectRow, recognise } from './lost-answers.ts';

const answerRecord = recordOf({
  /** The user may not send prospects. */
  errmsg_noauth: asText,
  /** The id that the server gave the prospect. */
  idmrv: asNumber,
  /** The id and code of the customer that the back office has made of the prospect. */
  idsogg: asId,
  codsogg: asCode,
});

const failure = (reason: string, cause?: Error): Failure => new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( ${reason} )`, { cause });

interface Sending {
  readonly company?: number;
  /** Asks the back office to make a customer of the prospect. */
  readonly asCustomer?: boolean;
}

/**
 * Sends a prospect of a company, by its `id_qel`, and returns what it has become. Everything that belongs to the prospect follows.
 * After a lost answer the server has the prospect already, and gets only the changes made since.
 */
export async function idP_spedisciProspectToMrv(db: Sql, prospect: number, how: Sending = {}): Promise<SubjectKey> {
  const { company = getIdDitta(), asCustomer } = how;
  const row = await prospectRow(db, company, prospect);
  if (!row) throw new Failure(`${text('mob.G_ErrSogNonInAnag')} (id: ${prospect} - P - 0)`);
  const id = isUnanswered(row) ? await recognise(db, row).catch(() => undefined) : undefined; // an older server can't be asked
  if (id) return asCustomer || (await prospectRow(db, company, id))?.modificato ? idP_spedisciProspectToMrv(db, id, how) : { tipo: 'P', id };
  const { idsgg } = await readTerms(db, company, 'P', prospect);
  const sogg = [{ ...row, ...(idsgg && { idsogrif: idsgg }), ...(asCustomer && { prospInSogg: 'S' }) }];
  expectAnswer(row);
  const reply = await callServer(db, 'res/mobile/RestMobile/putSogg', { aziende: String(company), sogg }, 'redoc', answerRecord)
    .catch((error: ServerError) => { throw failure(`${error.refused ? error.status : 'INSPROSP'} - ${error.message}`, error); });
  const now = identityIn(reply);
  await takeIdentity(db, row, { now, code: reply.codsogg }).catch(worded((reason) => `Error processing SQL (4): ${reason}`));
  answered(row);
  return now;
}

/** Reads from the reply what the prospect has become. Without an id the server has not accepted the prospect. */
function identityIn({ errmsg_noauth, idmrv, idsogg }: Read<typeof answerRecord>): SubjectKey {
  if (errmsg_noauth) throw failure(errmsg_noauth);
  if (idsogg) return { tipo: 'S', id: idsogg };
  if (idmrv) return { tipo: 'P', id: idmrv };
  throw failure('NO_RESP');
}
