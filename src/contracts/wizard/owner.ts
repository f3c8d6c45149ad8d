import type { Sql } from '#database/database.ts';
import { isMandate } from '../rules/contract.ts';
import { withOwner } from '../rules/parties.ts';
import { ownerOf } from '../rules/quotas.ts';
import { partyOf } from '../saved/load.ts';
import { draft } from './draft.ts';

/** Makes the owner of a mandate's quotas its holder, who also gets the invoices. One who is not in the address book can't be either. */
export async function takeOwner(db: Sql): Promise<void> {
  const last = draft.value.righeVen.at(-1);
  if (isMandate(draft.value) && last) draft.value = withOwner(draft.value, await partyOf(db, 'S', String(ownerOf(last, draft.value) ?? '')));
}
