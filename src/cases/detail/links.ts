// The links between cases, which only the server keeps.
import { Failure, step } from '#base/failure.ts';
import { asNumber, asSent, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { idPra_collRelaz } from '#core/configuration/stored.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import type { CaseKey } from '../case.ts';
import { onlineCaseFields } from '../search/online.ts';

/** A case that is linked to another one. */
const linkedCase = recordOf({
  ...onlineCaseFields,
  /** The id of the link. */
  id_pra_collegata: needed(asNumber),
  /** What the link means, seen from the other case. */
  desc_direz_coll: asText,
  nota_coll: asText,
});
export type LinkedCase = Read<typeof linkedCase>;
const linkedCases = recordOf({ pratiche: listOf(linkedCase, 'id_pra_collegata') });

export async function idPra_getPraticheCollegate(db: Sql, { id_pratica_t, id_ditta }: CaseKey): Promise<readonly LinkedCase[]> {
  const { pratiche = [] } = await step('PRACOL 1', callServer(
    db, 'res/mobile/PraticheApp/getPraticheCollegate', { aziende: id_ditta!, id_pratica: id_pratica_t }, 'pracoll', linkedCases), 'mob.G_ImpossibileCaricarePraticheCollegate');
  return pratiche;
}

/** A way to link cases, with the code that the server knows. */
interface LinkKind { readonly code: string; readonly meaning: string }

/** The ways to link cases of a company. A link that means something else in each direction is offered twice, if both have a wording. */
export const linkKinds = (company: number): LinkKind[] =>
  idPra_collRelaz(company).value.flatMap(({ id_pra_coll_relaz: id, descriz_verso_1: one, descriz_verso_2: other = '' }) =>
    (one === other ? [{ code: `0-${id}`, meaning: one }] : [{ code: `1-${id}`, meaning: one }, { code: `2-${id}`, meaning: other }]).filter(({ meaning }) => meaning));

export async function idPra_collegaPratiche(db: Sql, { id_pratica_t, id_ditta }: CaseKey, other: number, { code }: LinkKind): Promise<void> {
  await callServer(db, 'res/mobile/PraticheApp/collegaPratiche', { aziende: id_ditta!, id_pratica_da: id_pratica_t, id_pratica_a: other, id_pra_coll_relaz: code }, 'collega_pra', asSent)
    .catch((error: Error) => {
      const reason = error.message === 'result' ? text('mob.Pra_CollegamentoEsistente') : error.message;
      throw new Failure(`${text('mob.Pra_ImpCollegarePra')} : ${reason}`, { cause: error });
    });
}

export const idPra_scollegaPratiche = (db: Sql, { id_ditta }: CaseKey, link: number): Promise<unknown> =>
  step('SCOLPRA 1', callServer(db, 'res/mobile/PraticheApp/scollegaPratiche', { aziende: id_ditta!, id_pra_collegata: link }, 'scollega_pra', asSent), 'mob.Pra_ImpScollegarePra');
