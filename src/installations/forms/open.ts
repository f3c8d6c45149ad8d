// Opens the forms that were filled in for an event of the calendar.
import { all_scaricaModuli } from '#attachments/event-forms.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';

/** An event, with the case whose installation its forms are about. */
export interface CaseEvent { readonly company: number; readonly id_eve: number; readonly id_pratica_t: number | null | undefined }

/** Shows the forms of an event once they are on the device. */
export async function openForms(db: Sql, { company, id_eve, id_pratica_t }: CaseEvent): Promise<void> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  if (!id_pratica_t) throw new Failure(text('mob.Plan_noPraPerModuli'));
  const { types } = await leavable(() => all_scaricaModuli(db, company, id_eve));
  await open('moduliCompilatiImpianto', { company, id_eve, id_pratica_t, types });
}
