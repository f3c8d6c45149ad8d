import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { currencySign, formatted, type Amount } from '#base/amount.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { documentHeader, idOrd_isDocInCorso } from '#documents/header.ts';
import { attempt } from '#ui/act.ts';
import { amount } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';

/** The document in progress at the foot of a page from which articles are added: its number, quantity and total. */
@customElement('document-label')
export class DocumentLabel extends View {
  /** Shows the total even for documents whose prices are hidden. */
  @property({ type: Boolean }) total = false;
  /** The quantity in each unit of measure. */
  @state() private quantities: readonly { readonly unit: string; readonly quantity: Amount }[] = [];
  private shown = '';

  protected override willUpdate(): void {
    const wanted = `${documentHeader.value?.id_app} ${changesOf(['documenti_r'])}`;
    if (wanted === this.shown) return;
    this.shown = wanted;
    void attempt(() => this.load());
  }

  private async load(): Promise<void> {
    this.quantities = await db.select(sql`
      SELECT cod_um AS unit, sum(qta) AS quantity FROM documenti_r WHERE id_testa_app = ${documentHeader.value?.id_app ?? null} GROUP BY cod_um`);
  }

  protected override render(): TemplateResult | typeof nothing {
    const header = documentHeader.value;
    if (!header || !idOrd_isDocInCorso()) return nothing;
    const { cod_doc, nr_doc_web, VIPRZ, tot_imp, cod_div } = header;
    const [only, another] = this.quantities;
    return html`
      <div class="totals">
        <div class="start">
          <span>${cod_doc} Nr. ${nr_doc_web}</span>
          ${only && !another ? amount(formatted(only.quantity, Number(setting('DECQT'))), only.unit) : nothing}
        </div>
        ${this.total || VIPRZ !== 'N'
          ? html`<div><span>${text('mob.Doc_Totale')}</span>${amount(formatted(tot_imp), currencySign(cod_div), 'total')}</div>`
          : nothing}
      </div>`;
  }
}
