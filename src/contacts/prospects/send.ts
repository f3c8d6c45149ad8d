import { Failure, worded } from '#base/failure.ts';
import { asCode, asId, asNumber, asText, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { queue } from '#base/turns.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { currentKey } from '../current-key.ts';
import { fetchPerson } from '../fetch/person.ts';
import { refreshSubject } from '../opened.ts';
import { idRubr_calcolaRagSocRic, type PersonRecord } from '../record.ts';
import { takeIdentity } from './identity.ts';
import { copyBefore, recogniseProspects } from './lost-answers.ts';
import { editedPeople, peopleAsSent, rowThere, triedProspects, type SentPerson, type Version } from './versions.ts';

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

const inTurn = queue();

/**
 * Sends a prospect of a company, by its `id_qel`, and returns what it has become. Everything that belongs to the prospect follows.
 * After a lost answer the server has the prospect already, and gets only the changes made since.
 */
export const idP_spedisciProspectToMrv = (db: Sql, prospect: number, { company = getIdDitta(), asCustomer = false }: Sending = {}): Promise<SubjectKey> => inTurn(async () => {
  await recogniseProspects(db, company);
  const now = currentKey({ tipo: 'P', id: prospect }, company);
  if (now.tipo === 'S') return now;
  const copy = await copyBefore(db, company, now.id);
  const [row] = await peopleAsSent(db, sql`tipo = 'P' AND id_az_mrv = ${company} AND id_qel = ${now.id}`);
  if (!row) throw new Failure(`${text('mob.G_ErrSogNonInAnag')} (id: ${prospect} - P - 0)`);
  if (Number(now.id) > 0 && !row.modificato && !asCustomer) return now; // it has been sent meanwhile
  const version = await withOfficeChanges(db, row, copy);
  return triedProspects.sending([[row.id, version]], () => send(db, version, asCustomer));
});

/**
 * Takes over what the office has changed of a prospect, unless the user has changed the same. What the server leaves out has been emptied if the prospect came from there.
 * Of one that was made here it may never tell this.
 */
async function withOfficeChanges(db: Sql, row: SentPerson, copy?: PersonRecord): Promise<Version> {
  const { id, id_qel, whenlog_mrv, whenlog: sent } = row;
  const edits = editedPeople.before(row);
  if (!edits || !copy?.fn || copy.idc !== id_qel) return { sent, row, idsogrif: row.idsogrif }; // half a record, or that of somebody else
  const there = Object.entries({ ...rowThere(copy, row.id_az_mrv!), whenlog_mrv });
  const { idsogrif = row.idsogrif, ...theirs }: Partial<SentPerson> = Object.fromEntries(
    there.filter(([column, value]) => (value !== null || whenlog_mrv !== null) && !(column in edits)));
  const { rag_soc_1, rag_soc_2 } = { ...row, ...theirs };
  const changes = { ...theirs, rag_soc_ric: idRubr_calcolaRagSocRic(rag_soc_1, rag_soc_2, 'P') };
  await update(db, 'anasog', changes, sql`id = ${id} AND whenlog IS ${sent}`);
  return { sent, row: { ...row, ...changes }, before: { ...edits, ...Object.fromEntries(there.filter(([column]) => column in edits)) }, idsogrif };
}

async function send(db: Sql, version: Version, asCustomer: boolean): Promise<SubjectKey> {
  const { row, idsogrif } = version;
  const sogg = [{ ...row, idsogrif: idsogrif ?? undefined, ...(asCustomer && { prospInSogg: 'S' }) }];
  const reply = await callServer(db, 'res/mobile/RestMobile/putSogg', { aziende: String(row.id_az_mrv), sogg }, 'redoc', answerRecord)
    .catch((error: ServerError) => { throw failure(`${error.refused ? error.status : 'INSPROSP'} - ${error.message}`, error); });
  const now = identityIn(reply);
  await takeIdentity(db, row, { now, code: reply.codsogg, attempt: version }).catch(worded((reason) => `Error processing SQL (4): ${reason}`));
  if (now.tipo === 'S') await bringCustomer(db, row.id_az_mrv!, now);
  return now;
}

/** Downloads a customer that was a prospect until now, because its next order needs its price lists and terms. If that fails, it comes with the address book. */
async function bringCustomer(db: Sql, company: number, customer: SubjectKey): Promise<void> {
  await fetchPerson(db, { company, kind: 'S', id: String(customer.id), terms: true, classes: true }).catch(console.warn);
  await refreshSubject(db, company, customer);
}

/** Reads from the reply what the prospect has become. Without an id the server has not accepted the prospect. */
function identityIn({ errmsg_noauth, idmrv, idsogg }: Read<typeof answerRecord>): SubjectKey {
  if (errmsg_noauth) throw failure(errmsg_noauth);
  if (idsogg) return { tipo: 'S', id: idsogg };
  if (idmrv) return { tipo: 'P', id: idmrv };
  throw failure('NO_RESP');
}
