/*
 * Shows figures from the header of an order at once, and a quantity that it reads from the
 * database. `willUpdate` starts this read when the document or its rows have changed, while
 * `render` goes on with the quantities it has. Their arrival causes another render, which finds
 * the same key and reads nothing.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { currencySign, formatted } from '#base/amount.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { Order } from '#documents/header.ts';
import { quantitiesOf, type UnitQuantity } from '#documents/quantities.ts';
import { onlySecond } from '#documents/rules/entry-unit.ts';
import { hidesPrices } from '#documents/rules/features.ts';
import { attempt } from '#ui/act.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';

/** A document at the foot of a page from which articles are added to it: its number, quantity and total. */
@customElement('document-label')
export class DocumentLabel extends View {
  @property({ attribute: false }) order!: Order;
  /** Shows the total even for documents whose prices are hidden. */
  @property({ type: Boolean }) total = false;
  @state() private quantities: readonly UnitQuantity[] = [];
  /**
   * The document and the state of its rows at the last read. The key always contains a space, so
   * the first update never matches the empty string and always reads.
   */
  private shown = '';

  protected override willUpdate(): void {
    const wanted = `${this.order.value.id_app} ${changesOf(['documenti_r'])}`;
    if (wanted === this.shown) return;
    // Set before the read ends, so that updates in the meantime don't start the same read again.
    this.shown = wanted;
    void attempt(async () => { this.quantities = await quantitiesOf(db, this.order.value); });
  }

  protected override render(): TemplateResult {
    const { cod_doc, nr_doc_web, GUMIS, tot_imp, cod_div } = this.order.value;
    // A quantity is shown only if there is exactly one unit: 12 PZ appears, but 12 PZ and 3 KG
    // leave the place empty.
    const [only, another] = this.quantities;
    return html`
      <div class="totals">
        <div class="start">
          <span>${cod_doc} Nr. ${nr_doc_web}</span>
          ${only && !another ? amount(formatted(only.quantity, Number(setting(onlySecond(GUMIS) ? 'DECQU' : 'DECQT'))), only.unit) : nothing}
        </div>
        ${this.total || !hidesPrices(this.order.value)
          ? html`<div><span>${text('mob.Doc_Totale')}</span>${amount(formatted(tot_imp), currencySign(cod_div), 'total')}</div>`
          : nothing}
      </div>`;
  }
}
