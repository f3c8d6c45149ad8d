import { html, nothing, type TemplateResult } from 'lit';
import { big, formatted, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { attempt } from '#ui/act.ts';
import { amount } from '#ui/pieces.ts';
import { amountField } from '../../parts/fields.ts';
import { contractQuotaRow } from '../../quotas/parts/quota-row.ts';
import { isBought, isDeeded, isMandate, type ContractData, type QuotaRow } from '../../rules/contract.ts';
import { conditionsOf } from '../../rules/price/conditions.ts';
import { byHotel, type HotelSummary } from '../../rules/price/pricing.ts';
import { allowedPrice } from '../../rules/price/typed-price.ts';
import { PERSONAL } from '../../rules/price/without-plan.ts';
import { withHotelDiscount, withPrice } from '../../rules/quotas.ts';
import { draft, reprice, setup } from '../draft.ts';
import { discountField } from './discount-field.ts';

/** The quotas that are bought, hotel by hotel, and those that are traded in or sold again. The user can change the prices of those that the contract sells. */
export function hotelSummaries(): TemplateResult {
  const { righeAcq, righeVen, p_sco2 } = draft.value;
  return html`${byHotel(righeAcq, p_sco2).map((hotel) => section(hotel, 'mob.Cohv_Vendita'))}${byHotel(righeVen).map((hotel) => section(hotel, tradeTitle(draft.value)))}`;
}

const tradeTitle = (contract: ContractData): TextKey =>
  (isMandate(contract) ? 'mob.Cohv_Mandato' : isDeeded(contract) ? 'mob.Cohv_Riacquisto' : 'mob.Cohv_Permuta');

function section(hotel: HotelSummary, title: TextKey): TemplateResult {
  const { cod_hotel, des_hotel, righe, totale, totaleSco } = hotel;
  const isSold = isMandate(draft.value) ? !isBought(hotel) : isBought(hotel);
  return html`
    <h3 class="section"><strong>${text(title)} - ${des_hotel}</strong>${amount(formatted(totale), '€')}</h3>
    <div class="card read">${righe.map((row) => contractQuotaRow(row, isSold ? priceField(row) : amount(formatted(row.prezzo), '€')))}</div>
    ${isBought(hotel) ? html`
      <div class="line">
        ${discountField({
          label: 'mob.Cohv_Sconto', now: righe[0]!.p1, most: conditionsOf(draft.value, setup.value).hotelDiscount(cod_hotel),
          set: (discount) => reprice(withHotelDiscount(draft.value, cod_hotel, discount)),
        })}
        ${amountField({ label: text('mob.Cohv_TotaleScontato'), value: totaleSco })}
      </div>` : nothing}`;
}

const priceField = (row: QuotaRow): TemplateResult => amountField({
  label: text('mob.Cohv_Prezzo'), value: row.prezzo, set: draft.value.cod_pag === PERSONAL ? undefined : (typed) => attempt(async () => setPrice(row, typed ?? row.prezzo)),
});

/** Takes a typed price. If it is not allowed, that of the catalogue counts, and the user is told. */
function setPrice(row: QuotaRow, typed: Amount): void {
  const [price, bound] = allowedPrice(draft.value, row, typed);
  if (!big(price).eq(big(row.prezzo))) reprice(withPrice(draft.value, row, price));
  if (bound) throw new Failure(`${text('mob.Cohv_ValoreNonValido')} (${bound}: ${formatted(price)})`);
}
