import { step } from '#base/failure.ts';
import { asFlag, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { isActiveStep } from '../active-step.ts';
import type { CaseListRow, CaseStep } from '../case.ts';

/** A way from the active step of a case to another one. What begins with `avanza` comes only from the server. */
const stepLink = recordOf({
  id_wf_link: asNumber,
  id_wf_r_to: needed(asNumber),
  /** The same step for the search of who may get the case there. The stored workflow doesn't have it. */
  id_wf_r: asNumber,
  titolo_link: asText,
  /** The title of the step that it leads to. */
  titolo_r: asText,
  /** Whether that step can be worked on without a connection. */
  offline: asFlag,
  avanza: asFlag,
  avanza_e_prendi: asFlag,
  /** The user may not advance, for the reason in `avanza_msg`. */
  proibito: asFlag,
  avanza_msg: asText,
  /** The way closes the case. */
  chiudi: asFlag,
  /** It leads back to the step before. */
  sn_annulla_avanza: asFlag,
  /** Who gets the case, and whether the user may choose somebody else. */
  id_ute_predef: asNumber,
  cognome_nome_ute_predef: asText,
  can_sel_ute: asFlag,
});
export type StepLink = Read<typeof stepLink>;

export const closesCase = ({ chiudi }: StepLink): boolean => chiudi === 'S';
export const goesBack = ({ sn_annulla_avanza }: StepLink): boolean => sn_annulla_avanza === 'S';

export interface NextSteps {
  readonly links: readonly StepLink[];
  /** Why the server offers none. */
  readonly message?: string;
  /** Whether they come from the server, which also knows what the user may do. */
  readonly online: boolean;
}

/** Finds the ways on from the active step of a case: those of the server or, without it, those of the stored workflow. */
export async function idPra_getNextSteps(db: Sql, { id_ditta }: CaseListRow, active: CaseStep, online: boolean): Promise<NextSteps> {
  if (online && idDev_checkNetwork()) {
    try {
      const { risultato = [] } = await callServer(
        db, 'res/mobile/RestMobile/getNextStepPra', { aziende: String(id_ditta), sn_nasc: 'S', id_r: active.id_pratiche_r }, 'respratiche',
        recordOf({ risultato: listOf(stepLink, 'id_wf_link', 'id_wf_r_to') }));
      return { links: risultato, online: true };
    } catch (error) {
      if ((error as ServerError).refused) return { links: [], message: (error as Error).message, online: true };
    }
  }
  return storedSteps(db, active, online);
}

/** The ways of the stored workflow. If the server may have gone on from here, there is no way back. */
export async function storedSteps(db: Sql, active: CaseStep, online: boolean): Promise<NextSteps> {
  const links = await step('SWF0', storedLinks(db, active));
  return { links: links.filter((link) => !(online && goesBack(link))), online: false };
}

async function storedLinks(db: Sql, { id_pratica_t, id_workflow_r, stato, offline }: CaseStep): Promise<StepLink[]> {
  if (stato === 'L' || offline !== 'S') return [];
  const links = await db.select<StepLink>(sql`SELECT id_wf_r_to, titolo_link, titolo_r, offline FROM vsg_wf_link_righe WHERE id_wf_r_from = ${id_workflow_r} ORDER BY id_wf_link`);
  const [before] = await db.select<PraticheRRow>(sql`
    SELECT r.* FROM pratiche_r r JOIN workflow_r w ON w.id_workflow_r = ${id_workflow_r} AND sn_annulla_avanza = 'S'
    WHERE id_pratica_t = ${id_pratica_t} AND NOT ${isActiveStep} ORDER BY progressivo DESC`);
  const back = { titolo_link: text('mob.Pra_PassoPrecedente'), offline: 'S', sn_annulla_avanza: 'S' } as const;
  return before ? [...links, { ...back, id_wf_r_to: before.id_workflow_r!, titolo_r: before.titolo_wf_r ?? undefined }] : links;
}
