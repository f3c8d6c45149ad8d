import type { Sql } from '#database/database.ts';
import { withOwner } from '../rules/parties.ts';
import { partyOf } from '../saved/load.ts';
import { draft } from './draft.ts';

/** Makes the owner of a mandate's last quota its holder, who also gets the invoices. Owners who are not in the address book don't count. */
export async function takeOwner(db: Sql): Promise<void> {
  const { tipo_vendita, righeVen, rogitato_SN } = draft.value;
  if (tipo_vendita !== 'M' || righeVen.length === 0) return;
  const owners = await Promise.all(righeVen.map(({ proprietario, intestatario }) =>
    partyOf(db, 'S', String((rogitato_SN === 'RR' ? proprietario : intestatario) ?? ''))));
  draft.value = withOwner(draft.value, owners.findLast(Boolean));
}
