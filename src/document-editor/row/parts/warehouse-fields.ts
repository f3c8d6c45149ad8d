import { syncOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { big, formatted, rounded } from '#base/amount.ts';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { asksForNewestStock } from '#core/company/selling.ts';
import { isVariant } from '#documents/rules/row-quantities.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { iconButton, stock, type Changed } from '#ui/pieces.ts';
import { change, type EditedRow } from '../edited.ts';
import type { StockByWarehouse } from '../stock.ts';

/** The warehouse that the goods come from, and what it has of the article. Rows for one colour or size have none. */
export function warehouseFields(row: EditedRow, known: StockByWarehouse, refresh: () => void): TemplateResult | typeof nothing {
  const [{ depositi, esist, desCampCont }, { cod_dep, cod_um }] = [row.order.value, row.draft.value];
  if (isVariant(row.draft.value) || !depositi.length) return nothing;
  const quantity = (code: string | null): string => {
    const decimals = Number(setting('DECQT'));
    return formatted(rounded(big(known.get(code)?.quantity ?? 0), decimals), decimals);
  };
  const unit = (code: string | null): string => known.get(code)?.unit || cod_um || '';
  const choose = ({ target: { value } }: Changed<SelectField>): void =>
    change(row, { cod_dep: String(value), des_dep: depositi.find(({ cod }) => cod === value)?.desc ?? '' });
  const time = known.get(cod_dep)?.time;
  return html`
    <select-field id="idInsRigaNoTCDeposito" data-field="cod_dep" label=${text('mob.Doc_Deposito')} .value=${cod_dep ?? ''} @ionChange=${choose}
      .options=${depositi.map(({ cod, desc }) => [cod, esist ? `${desc} : ${desCampCont} ${quantity(cod)} ${unit(cod)}` : desc])}></select-field>
    ${esist
      ? html`
        <div class="row-end long">
          ${stock(quantity(cod_dep), unit(cod_dep), big(known.get(cod_dep)?.quantity ?? 0).gte(1))}
          <span class="row-line">${time ? `${text('mob.G_AsOf')} ${momentText(time)}` : text('mob.Doc_DispNonPresente')}</span>
          ${asksForNewestStock() ? iconButton(syncOutline, text('mob.Load_LoadDisp'), refresh, '') : nothing}
        </div>`
      : nothing}`;
}
