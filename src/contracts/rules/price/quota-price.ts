// The price of a quota from the catalogue.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { PerHlvHolvalRow } from '../../schema/rows.ts';
import { isBought, isMandate, type ContractData, type QuotaRow } from '../contract.ts';
import { lowered } from './money.ts';

type Prices = Partial<Pick<PerHlvHolvalRow, 'prezzo_immob' | 'prezzo_rivendita' | 'rivendita_normale' | 'rivendita_rogitata' | 'impon_pagato'>>
  & { readonly peso_molt_qr?: Amount | null };

/** The price in the lists. A quota that is sold again has one of its own. */
export const listPrice = ({ prezzo_immob = null, prezzo_rivendita = null, rivendita_normale = null, rivendita_rogitata = null }: Prices): Amount | null =>
  big(rivendita_normale).gt(0) || big(rivendita_rogitata).gt(0) ? prezzo_rivendita : prezzo_immob;

/** The price by which the owner of a quota gives it back. */
export const weightedPrice = ({ prezzo_immob = null, peso_molt_qr = null }: Prices): Amount => rounded(big(prezzo_immob).times(big(peso_molt_qr)));

/** The price with which a quota is added to a contract: "A" if it is bought, "V" if it is traded in or sold again. */
export function priceFor(contract: Pick<ContractData, 'tipo_vendita' | 'listino_vendita'>, tipo_riga: QuotaRow['tipo_riga'], quota: Prices): Amount {
  const { prezzo_immob = null, peso_molt_qr = null, impon_pagato = null } = quota;
  const weighted = big(prezzo_immob).times(big(peso_molt_qr));
  if (isMandate(contract)) return rounded(contract.listino_vendita === 'QR' ? weighted : impon_pagato === null ? weighted.times('1.75') : big(impon_pagato));
  if (isBought({ tipo_riga })) return rounded(big(listPrice(quota)));
  const paid = impon_pagato === null ? weighted : big(impon_pagato).times('0.85');
  return rounded(lowered(paid.gte(0) && paid.lt(weighted) ? paid : weighted));
}
