import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { readTerms } from '../terms.ts';
import { takeIdentity } from './identity.ts';
import { answered, expectAnswer, isUnanswered, prospectRow, recognise } from './lost-answers.ts';

type Id = string | number | null;

interface Reply {
  /** The user may not send prospects. */
  readonly errmsg_noauth: string;
  /** The id that the server gave the prospect. */
  readonly idmrv: Id;
  /** The id and code of the customer that the back office has made of the prospect. */
  readonly idsogg: Id;
  readonly codsogg: string;
}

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
  const reply = await callServer<Reply>(db, 'res/mobile/RestMobile/putSogg', { aziende: String(company), sogg }, 'redoc')
    .catch((error: ServerError) => { throw failure(`${error.refused ? error.status : 'INSPROSP'} - ${error.message}`, error); });
  const now = identityIn(reply);
  await takeIdentity(db, row, { now, code: reply.codsogg }).catch(worded((reason) => `Error processing SQL (4): ${reason}`));
  answered(row);
  return now;
}

/** Reads from the reply what the prospect has become. Without an id the server has not accepted the prospect. */
function identityIn({ errmsg_noauth, idmrv, idsogg }: Partial<Reply>): SubjectKey {
  if (errmsg_noauth) throw failure(errmsg_noauth);
  if (isGiven(idsogg)) return { tipo: 'S', id: idsogg };
  if (isGiven(idmrv)) return { tipo: 'P', id: Number(idmrv) };
  throw failure('NO_RESP');
}

const isGiven = (id?: Id): id is string | number => Boolean(id) && id !== '0';
