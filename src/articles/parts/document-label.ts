import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { currencySign, formatted } from '#base/amount.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { documentHeader, idOrd_isDocInCorso } from '#documents/header.ts';
import { quantitiesOf, type UnitQuantity } from '#documents/quantities.ts';
import { onlySecond } from '#documents/rules/entry-unit.ts';
import { attempt } from '#ui/act.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';

/** The document in progress at the foot of a page from which articles are added: its number, quantity and total. */
@customElement('document-label')
export class DocumentLabel extends View {
  /** Shows the total even for documents whose prices are hidden. */
  @property({ type: Boolean }) total = false;
  @state() private quantities: readonly UnitQuantity[] = [];
  private shown = '';

  protected override willUpdate(): void {
    const wanted = `${documentHeader.value?.id_app} ${changesOf(['documenti_r'])}`;
    if (wanted === this.shown) return;
    this.shown = wanted;
    void attempt(() => this.load());
  }

  private async load(): Promise<void> {
    this.quantities = documentHeader.value ? await quantitiesOf(db, documentHeader.value) : [];
  }

  protected override render(): TemplateResult | typeof nothing {
    const header = documentHeader.value;
    if (!header || !idOrd_isDocInCorso()) return nothing;
    const { cod_doc, nr_doc_web, VIPRZ, GUMIS, tot_imp, cod_div } = header;
    const [only, another] = this.quantities;
    return html`
      <div class="totals">
        <div class="start">
          <span>${cod_doc} Nr. ${nr_doc_web}</span>
          ${only && !another ? amount(formatted(only.quantity, Number(setting(onlySecond(GUMIS) ? 'DECQU' : 'DECQT'))), only.unit) : nothing}
        </div>
        ${this.total || VIPRZ !== 'N'
          ? html`<div><span>${text('mob.Doc_Totale')}</span>${amount(formatted(tot_imp), currencySign(cod_div), 'total')}</div>`
          : nothing}
      </div>`;
  }
}
