// The print of an event, which the server makes.
import { all_apriAllegato } from '#attachments/open.ts';
import { Failure } from '#base/failure.ts';
import { asText, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { address, wordedUnlessRefused } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { leavable } from '#ui/mask.ts';
import type { PlanningEventDetail } from './records.ts';
import { companyOf } from './server.ts';

/** Asks for the print of an event. The answer is its path on the server. */
async function all_scaricaStampaEvento(db: Sql, { id_eve, ditta }: PlanningEventDetail): Promise<string> {
  const { risultato } = await callServer(db, 'res/mobile/Planning/getStampaEvento', { aziende: companyOf(ditta), id_eve }, 'stampa_eve', recordOf({ risultato: asText }))
    .catch(wordedUnlessRefused((reason) => `${text('mob.Plan_impScaricareAllegati')} (STPEV 0 - ${reason})`));
  if (!risultato) throw new Failure(`${text('mob.Plan_NessunStampa')} (STPEV 1)`);
  return risultato;
}

export const printEvent = async (db: Sql, event: PlanningEventDetail): Promise<void> =>
  all_apriAllegato(address.value + await leavable(() => all_scaricaStampaEvento(db, event)), 'stampaEvento.pdf', 'application/pdf');
