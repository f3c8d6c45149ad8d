import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { ask } from '#ui/dialogs.ts';
import { placeOf } from '../papers/texts.ts';
import { lostQuotas } from '../quotas/search.ts';
import type { QuotaRow } from '../rules/contract.ts';

/** Tells the user which of a contract's quotas can't be had any more, and which other contract has them. */
export async function tellLost(db: Sql, quotas: readonly QuotaRow[], id?: number | null): Promise<void> {
  const lost = await lostQuotas(db, quotas, id);
  if (lost.length === 0) return;
  const names = lost.map(({ quota, contract }) =>
    [[quota.des_hotel, ...Object.values(placeOf(quota))].join(' '), contract && `${text('mob.Cohv_Contratto')} ${contract}`].filter(Boolean).join(' - '));
  await ask(text('mob.G_Attenzione'), `${text('mob.Doc_NonDisponibile')}:<br>${names.join('<br>')}`);
}
