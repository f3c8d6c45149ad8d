// Sends contracts and their numbers to the server.
import { Failure } from '#base/failure.ts';
import { asId, asSent, asText, listOf, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { recordFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { getAppVersion, getDeviceUUID } from '#device/identity.ts';
import type { ContractData } from '../rules/contract.ts';
import { readNumber } from '../rules/number.ts';

/** Tells the server which number a contract has, so that another device with this number of its own continues after it. */
export async function idContrHlv_inviaNumeratore(db: Sql, { cod_contratto, nr_doc_web }: ContractData): Promise<void> {
  const { year, count } = readNumber(nr_doc_web ?? '', deviceNumber.value); // the contract may be of last year
  const payload = { aziende: String(getIdDitta()), codnum: cod_contratto, esestag: year, numero: count };
  await recordFromServer(db, 'res/mobile/RestMobile/putNumerContr', payload, 'numercontr', asSent).catch((error: ServerError) => {
    throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( NRCNT ${error.refused ? 4 : 3} - ${error.message} )`, { cause: error });
  });
}

/** The login of the contract service. */
function access(): { usr: string; pass: string } {
  const [usr, pass] = [import.meta.env.VITE_CONTRACTS_USER as string | undefined, import.meta.env.VITE_CONTRACTS_PASSWORD as string | undefined];
  if (!usr || !pass) throw new Failure(text('mob.Cohv_NoServiceAccess'));
  return { usr, pass };
}

/** What the server says about each contract: an error, or the id that the back office has given it. */
const answers = recordOf({ contrHlv: listOf(recordOf({ errmsg: asText, id_doc_erp: asId, successmsg: asText })) });

/** Whether an earlier sending had no clear answer, so that the server may have the contract. */
export async function isContractUnanswered(db: Sql, id: number): Promise<boolean> {
  const [row] = await db.select<{ mark: string | null }>(sql`SELECT err_trasf_mrv AS mark FROM contratti_hlv WHERE id_app = ${id}`);
  return row?.mark === 'S';
}

/**
 * Sends a contract, and returns what the server says about it. Until there is a clear answer the contract is marked, because it may have arrived. A refusal
 * leaves the mark of an earlier sending: the server may refuse the contract because it has it already. It is sent once the back office has given it an id.
 */
export async function putContract(db: Sql, id: number, document: object): Promise<string> {
  const contrHlv = {
    app_ver: String(getAppVersion()), ...access(), az: 'HV3', id_device: getDeviceUUID(), a_data: [{ tp: 'CREA_DOC', js_data: JSON.stringify(document) }],
  };
  const before = await isContractUnanswered(db, id);
  const mark = (isUnclear: boolean): Promise<unknown> => db.run(sql`UPDATE contratti_hlv SET err_trasf_mrv = ${isUnclear ? 'S' : null} WHERE id_app = ${id}`);
  await mark(true);
  const reply = await recordFromServer(db, 'res/mobile/RestMobile/putContrHlv', { aziende: String(getIdDitta()), contrHlv }, 'recontrhlv', answers)
    .catch(async (error: ServerError) => {
      if (error.refused || error.stayed) await mark(before);
      throw new Failure(`${text('mob.G_ImpossibileContattareIlServer')} (CAMPAGNE - 4 - ${error.message})`, { cause: error });
    });
  const { errmsg, id_doc_erp, successmsg = '' } = reply?.contrHlv?.find((answer) => answer.errmsg || answer.id_doc_erp) ?? {};
  if (!errmsg && !id_doc_erp) throw new Failure('documento non trasmesso o risposta non pervenuta');
  await (errmsg ? mark(before) : noteSold(db, id, id_doc_erp!));
  return errmsg || successmsg;
}

/**
 * The contract is sent. Its quotas are no longer for sale, and no longer belong to those who have traded them in or had them sold again. Until the next
 * catalogue only this device knows it.
 */
const noteSold = (db: Sql, id: number, id_doc_erp: string): Promise<void> => db.transaction(async (db) => {
  await db.run(sql`UPDATE contratti_hlv SET err_trasf_mrv = NULL, id_doc_erp = ${id_doc_erp}, stato = 'S', whenlog = ${Date.now()} WHERE id_app = ${id}`);
  await db.run(sql`
    UPDATE per_hlv_holval SET disp_immob = NULL, sn_ctr_ann = 'S' WHERE id_articolo IN (SELECT id_articolo FROM contratti_hlv_r WHERE id_testa_app = ${id})`);
});
