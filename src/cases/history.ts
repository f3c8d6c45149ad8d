// What has happened in a case, according to the server.
import { among, asFlag, asId, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { callServer } from '#core/server/calls.ts';
import { passOver } from '#core/server/refusal.ts';
import type { Sql } from '#database/database.ts';
import type { CaseKey } from './case.ts';

/** Something that happened in a case. Without an area it is a step of a case that follows no workflow. */
const historyEntry = recordOf({
  /** DIV begins a part of the workflow, PR step, CH closing, E event, F file, M mail, A activity, N note. */
  area: among('DIV', 'PR', 'CH', 'E', 'F', 'M', 'A', 'N'),
  dt_ini: asNumber,
  /** The id of a note on the server. */
  id_pas: asNumber,
  desc: asText,
  /** "S" for a public note. */
  pub: asFlag,
  /** The number of a step. */
  progre: asNumber,
  /** The hours of a step as a text: "0,5". */
  ore: asId,
  id_ute_ato: asNumber,
  ute_ato: asText,
  grp_ato: asText,
  /** Who has assigned a step. */
  ute_ante: asText,
  titolo: asText,
  desc_wfl: asText,
  /** The users and groups of an event. */
  ute: listOf(asText),
  grp: listOf(asText),
  name: asText,
  url: asText,
  mime_type: asText,
  mail_data: asText,
  mail_da: asText,
  mail_a: asText,
  mail_cc: asText,
  mail_ccn: asText,
  mail_subj: asText,
  mail_body: asText,
  allegati: listOf(recordOf({ nome: needed(asText), url: needed(asText), mime_type: asText }), 'url'),
});
export type StepHistoryEntry = Read<typeof historyEntry>;
const history = recordOf({ risultato: listOf(historyEntry, 'area', 'id_pas', 'dt_ini', 'titolo', 'desc', 'name') });

/** Whether an entry of this area is a step of the case. */
export const isStep = (area: StepHistoryEntry['area']): area is 'PR' | 'CH' | undefined => !area || area === 'PR' || area === 'CH';

/** The history of a case, as the server sorts it. */
export async function idPra_caricaPassiPratica(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<readonly StepHistoryEntry[]> {
  const { risultato = [] } = await callServer(db, 'res/mobile/PraticheApp/getPassiByIdPratica', { aziende: String(id_ditta), id_pra: id_pratica_t }, 'passi', history);
  return risultato.filter(({ area, dt_ini }) => area || dt_ini); // what has neither is no step
}

/** The history of a case for a job that can do without it: it is empty if the server refuses to tell it. */
export const historyIfTold = async (db: Sql, one: CaseKey): Promise<readonly StepHistoryEntry[]> => await idPra_caricaPassiPratica(db, one).catch(passOver) ?? [];
