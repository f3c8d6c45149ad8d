import type { Sql } from '#database/database.ts';
import type { Quota } from '../quotas/quotas.ts';
import { withHolder, withPayer } from '../rules/parties.ts';
import { partyOf } from '../saved/load.ts';
import { draft } from './draft.ts';

/** Makes the customer whose quota is sold again the holder of the mandate, who also gets the invoices. One who is not in the address book changes nothing. */
export async function takeOwner(db: Sql, { proprietario, intestatario }: Quota): Promise<void> {
  const customer = draft.value.rogitato_SN === 'RR' ? proprietario : intestatario;
  const person = customer && await partyOf(db, 'S', String(customer));
  if (person) draft.value = withPayer(withHolder(draft.value, person), person);
}
