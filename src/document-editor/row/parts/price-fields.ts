import { html, nothing, type TemplateResult } from 'lit';
import { currencySign, priceDecimals } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { idP_isDOCPR, idP_isDOCSC, idP_isMODIVA } from '#core/company/rights.ts';
import type { Movement } from '#documents/rows/draft.ts';
import { discountsShown, hidesPrices } from '#documents/rules/features.ts';
import { acceptedDiscount, priceOf, priceUnitOf, withPrice } from '#documents/rules/row-prices.ts';
import { NO_VAT } from '#documents/rules/vat.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import type { Changed } from '#ui/pieces.ts';
import { change, type EditedRow } from '../edited.ts';
import { figure } from './figure.ts';

/** The price of the row, unless the type of the document hides it. A promotional price can't be changed. */
export function priceField(row: EditedRow): TemplateResult | typeof nothing {
  const [{ value: header }, { value: draft }, mayChange] = [row.order, row.draft, idP_isDOCPR()];
  if (hidesPrices(header)) return nothing;
  return figure(row, {
    id: mayChange ? 'idInsRigaNoTCPriceField' : 'idInsRigaNoTCPriceNoEditField', label: text(mayChange ? 'mob.Doc_Unitario' : 'mob.Doc_PrezzoUnitario'),
    value: priceOf(draft), unit: `${currencySign(header.cod_div)}/${priceUnitOf(draft)}`, decimals: priceDecimals.value,
    change: mayChange && !draft.promo_attiva && ((typed) => { row.draft.value = withPrice(row.draft.value, typed); }),
  });
}

export function discountFields(row: EditedRow): readonly TemplateResult[] {
  const [{ value: header }, { value: draft }, all] = [row.order, row.draft, ['p1', 'p2', 'p3', 'p4', 'p5', 'p6'] as const];
  return all.slice(0, discountsShown(header)).map((discount, i) => figure(row, {
    id: `idInsRigaNoTCSco${i + 1}Field`, label: text('mob.Doc_Sconto1').replace('1', String(i + 1)), value: draft[discount], unit: '%', look: 'short', signed: true,
    decimals: Math.max(2, priceDecimals.value),
    change: idP_isDOCSC() && !draft.promo_attiva && ((typed) => change(row, { [discount]: acceptedDiscount(typed) })),
  }));
}

type Chosen = Changed<SelectField>;

export function vatField(row: EditedRow, codes: Options): TemplateResult {
  const choose = ({ target: { value } }: Chosen): void => change(row, { id_iva: String(value), des_iva: codes.find(([id]) => id === value)?.[1] ?? '' });
  return html`
    <select-field id="idInsRigaNoTCIvaField" data-field="id_iva" label=${text('mob.Doc_IVA')} .options=${codes} .value=${row.draft.value.id_iva ?? NO_VAT}
      ?disabled=${!idP_isMODIVA()} @ionChange=${choose}></select-field>`;
}

/** Whether the row is given away. Only who may change discounts decides this. */
export const giftField = (row: EditedRow): TemplateResult | typeof nothing => (idP_isDOCSC()
  ? html`
    <select-field id="idInsRigaNoTCTpMov" label=${text('mob.Doc_Omaggio')} .value=${row.draft.value.tp_movimento}
      .options=${[['N', '-'], ['O', text('mob.Doc_Imp')], ['B', text('mob.Doc_ImpIva')]]}
      @ionChange=${({ target }: Chosen) => change(row, { tp_movimento: target.value as Movement })}></select-field>`
  : nothing);
