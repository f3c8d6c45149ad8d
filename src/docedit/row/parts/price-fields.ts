import { html, nothing, type TemplateResult } from 'lit';
import { currencySign, priceDecimals } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { idP_isDOCPR, idP_isDOCSC, idP_isMODIVA } from '#core/company/rights.ts';
import { rowDraft, type Movement } from '#documents/rows/draft.ts';
import { acceptedDiscount, priceOf, priceUnitOf, withPrice } from '#documents/rules/row-prices.ts';
import { NO_VAT } from '#documents/rules/vat.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { change, edited, header } from '../edited.ts';
import { figure } from './figure.ts';

/** The price of the row with its discounts, unless the type of the document hides them. */
export function priceFields(): TemplateResult | typeof nothing {
  const [{ VIPRZ, cod_div, GESCO }, draft] = [header(), edited()];
  if (VIPRZ === 'N') return nothing;
  const free = !draft.promo_attiva;
  const discounts = (GESCO === 1 ? ['p1', 'p2', 'p3', 'p4', 'p5', 'p6'] as const : ['p1', 'p2', 'p3'] as const);
  return html`
    ${figure({
      id: idP_isDOCPR() ? 'idInsRigaNoTCPriceField' : 'idInsRigaNoTCPriceNoEditField', label: text(idP_isDOCPR() ? 'mob.Doc_Unitario' : 'mob.Doc_PrezzoUnitario'),
      value: priceOf(draft), unit: `${currencySign(cod_div)}/${priceUnitOf(draft)}`, decimals: priceDecimals.value,
      change: idP_isDOCPR() && free && ((typed) => { rowDraft.value = withPrice(edited(), typed); }),
    })}
    ${discounts.map((discount, i) => figure({
      id: `idInsRigaNoTCSco${i + 1}Field`, label: text('mob.Doc_Sconto1').replace('1', String(i + 1)), value: draft[discount], unit: '%',
      decimals: Math.max(2, priceDecimals.value), look: 'short', signed: true,
      change: idP_isDOCSC() && free && ((typed) => change({ [discount]: acceptedDiscount(typed) })),
    }))}`;
}

type Chosen = Event & { target: SelectField };

export function vatField(codes: Options): TemplateResult {
  const choose = ({ target: { value } }: Chosen): void => change({ id_iva: String(value), des_iva: codes.find(([id]) => id === value)?.[1] ?? '' });
  return html`
    <select-field id="idInsRigaNoTCIvaField" data-field="id_iva" label=${text('mob.Doc_IVA')} .options=${codes} .value=${edited().id_iva ?? NO_VAT}
      ?disabled=${!idP_isMODIVA()} @ionChange=${choose}></select-field>`;
}

/** Whether the row is given away. Only who may change discounts decides this. */
export const giftField = (): TemplateResult | typeof nothing => (idP_isDOCSC()
  ? html`
    <select-field id="idInsRigaNoTCTpMov" label=${text('mob.Doc_Omaggio')} .value=${edited().tp_movimento}
      .options=${[['N', '-'], ['O', text('mob.Doc_Imp')], ['B', text('mob.Doc_ImpIva')]]}
      @ionChange=${({ target }: Chosen) => change({ tp_movimento: target.value as Movement })}></select-field>`
  : nothing);
