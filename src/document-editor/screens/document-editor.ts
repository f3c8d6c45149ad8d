import { sendOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { currencySign, formatted, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idO_inviaDocumenti } from '#documents/exchange/send.ts';
import type { DocumentHeader, Order } from '#documents/header.ts';
import { hidesPrices } from '#documents/rules/features.ts';
import { act } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, icon } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../parts/document-actions.ts';
import { identity, stateLine, terms } from '../parts/document-summary.ts';
import { erpMenu } from '../parts/erp-menu.ts';
import { waysToAdd } from '../parts/ways-to-add.ts';
import '../rows/parts/row-grid.ts';
import { isReadOnly } from '../rules/access.ts';

declare global {
  interface Elements { idEditDoc: DocumentEditor }
}

/** A document with its rows. */
@screen('idEditDoc')
export class DocumentEditor extends Screen<Order> {
  protected override render(): TemplateResult {
    const { params: order, params: { value: header } } = this;
    const canChange = !isReadOnly(header);
    const send = html`
      <button type="button" class="btn main" id="idTestaDocInviaButton" @click=${() => act(this.send)}>${icon(sendOutline)}&nbsp;${text('mob.Doc_Invia')}</button>`;
    return html`
      ${pageHead(text(header.isDocERP ? 'mob.G_VisualizzaDoc' : 'mob.G_EditDoc'), {
        ids: { back: 'idBackFromEditDoc', title: 'idEditDocTitleLabel' }, end: canChange ? send : header.isDocERP ? erpMenu(order) : nothing,
      })}
      <div class="scroll">
        <div id="idRiepilogoTestaContainer">${stateLine(header)}<dl class="values facts">${identity(header)}${terms(header)}</dl></div>
        ${canChange || header.note_online?.length ? html`
          <div class="tools" id="idEditDocButtonsContainer">${canChange ? waysToAdd(order) : nothing}<document-actions class="choices" .order=${order} .leave=${() => this.close()}></document-actions></div>` : nothing}
        <row-grid id="idEditDocRowGrid" .order=${order}></row-grid>
      </div>
      ${hidesPrices(header) ? nothing : html`<footer class="foot">${totals(header)}</footer>`}`;
  }

  private readonly send = async (): Promise<void> => {
    if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
    if (await idO_inviaDocumenti(db, [this.params.value.id_app!], { fromEditor: true })) this.close();
  };
}

function totals({ tot_imp, tot_iva, tot_doc, tot_spe, cod_div }: DocumentHeader): TemplateResult {
  const sum = (label: TextKey, figure: Amount, look = ''): TemplateResult => html`<div><span>${text(label)}</span>${amount(formatted(figure), currencySign(cod_div), look)}</div>`;
  return html`
    <div class="totals">
      ${Number(tot_spe) > 0 ? sum('mob.Doc_TotSpese', tot_spe) : nothing}
      ${sum('mob.Doc_TotImponibile', tot_imp)}${sum('mob.Doc_TotIVA', tot_iva)}${sum('mob.Doc_TotDocumento', tot_doc, 'total')}
    </div>`;
}
