// What only the server knows of installations.
import { asText, asValue, listOf, needed, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { onlineCaseRows, type OnlineCaseRow } from '#cases/search/online.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';

interface Owner {
  /** One of these three ids says whose attributes are wanted: those of the installation, of a group or of a component. */
  readonly id_impianto_t?: number | null | undefined;
  readonly id_impianto_rag?: number | null | undefined;
  readonly id_impianto_r?: number | null | undefined;
}

/** Shows the attributes of an installation or of a part of it. */
export async function idPra_apriListaAttributiImpianto(db: Sql, company: number, owner: Owner): Promise<void> {
  const { risultato = [] } = await leavable(() => callServer(
    db, 'res/mobile/Impianti/getAttributi', { aziende: company, ...Object.fromEntries(Object.entries(owner).filter(([, id]) => id)) }, 'attr',
    recordOf({ risultato: listOf(recordOf({ titolo: needed(asText), valore_esploso: asValue }), 'titolo', 'valore_esploso') })));
  await open('listaAttributi', { attributi: risultato, titolo: text('mob.Pra_AttributiImpianto') });
}

/** The other cases of the installation that a case is about. */
export async function idPra_getPraticheImpianto(db: Sql, { id_ditta, id_impianto_t, id_pratica_t }: CaseListRow): Promise<readonly OnlineCaseRow[]> {
  const { risultato = [] } = await callServer(
    db, 'res/mobile/Impianti/getPraticheImpianto', { aziende: id_ditta!, id_impianto_t, id_pratica_escl: id_pratica_t }, 'praimp', recordOf({ risultato: onlineCaseRows }));
  return risultato;
}
