import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idS_spedisciDocumento } from '#core/configuration/download.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { masked } from '#ui/mask.ts';
import { idO_controlliPreInvioDoc } from './checks.ts';
import { sendDocument } from './send-one.ts';
import { idO_setStatoDoc, refreshOrders } from './state.ts';

/** Sends a document as provisional, without mails or a summary. The answer is no if the user decides against it. */
export async function sendProvisional(db: Sql, id: number): Promise<boolean> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  if ((await idO_controlliPreInvioDoc(db, [id], true)).ready.length === 0) return false;
  await idS_spedisciDocumento(db); // only asks the server whether the app is new enough
  await idO_setStatoDoc(db, 'P', [id]);
  const { document, errors } = await masked(text('mob.Load_InvioDoc'), () => sendDocument(db, id, false)).finally(() => refreshOrders(db, [id]));
  const { err_trasf_mrv, err_trasf_erp, modificato_sn } = document;
  if ([err_trasf_mrv, err_trasf_erp, modificato_sn].includes('S')) throw new Failure(errors.join('<br>'));
  return true;
}
