import type { Sql } from '#database/database.ts';
import { withOwner } from '../rules/parties.ts';
import { partyOf } from '../saved/load.ts';
import { draft } from './draft.ts';

/** Makes the owner of a mandate's last quota its holder, who also gets the invoices. One who is not in the address book changes nothing. */
export async function takeOwner(db: Sql): Promise<void> {
  const { tipo_vendita, righeVen, rogitato_SN } = draft.value;
  const quota = tipo_vendita === 'M' ? righeVen.at(-1) : undefined;
  const owner = rogitato_SN === 'RR' ? quota?.proprietario : quota?.intestatario;
  const person = owner && await partyOf(db, 'S', String(owner));
  if (person) draft.value = withOwner(draft.value, person);
}
