import { signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { attachmentsOfArticle } from '#attachments/on-server.ts';
import { currencySign, formatted } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { hasArticleAttachments, hasTypedNotes, showsLastPrices } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { vatCodesOf } from '#documents/configuration.ts';
import type { Order } from '#documents/header.ts';
import { idOrd_getUltimiPrezziVendita } from '#documents/last-sales/last-sales.ts';
import type { PlainDraft } from '#documents/rows/draft.ts';
import { isChanged } from '#documents/rows/save-plain.ts';
import { hidesPrices } from '#documents/rules/features.ts';
import { draftAmount, priceOf } from '#documents/rules/row-prices.ts';
import { isIncomplete } from '#documents/rules/row-quantities.ts';
import { byId, vatChoices } from '#documents/rules/vat.ts';
import { act } from '#ui/act.ts';
import { tell } from '#ui/dialogs.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { amount, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back, open } from '#ui/stack.ts';
import { prepareDelivery } from '../delivery.ts';
import { change, type EditedRow } from '../edited.ts';
import { deliveryField } from '../parts/delivery-field.ts';
import { discountFields, giftField, priceField, vatField } from '../parts/price-fields.ts';
import { quantityFields } from '../parts/quantity-fields.ts';
import { warehouseFields } from '../parts/warehouse-fields.ts';
import { switchPromotion } from '../promotion.ts';
import { deleteRow, saveRow } from '../save.ts';
import { readStock, refreshStock, type StockByWarehouse } from '../stock.ts';

declare global {
  interface Elements { idInsRigaNoTC: PlainRow }
}

interface Params { readonly order: Order; readonly draft: PlainDraft }

/** The editor of a row with one article in at most one colour and size. It answers with the row when it was saved or deleted. */
@screen('idInsRigaNoTC')
export class PlainRow extends FormScreen<Params, PlainDraft> {
  override readonly panel = true;
  override readonly low = true;
  private row!: EditedRow;
  /** The row with what the editor has filled in itself. This is no change, otherwise the order would be sent again. */
  private filled!: PlainDraft;
  @state() private vat: Options = [];
  @state() private stock: StockByWarehouse = new Map();
  @state() private earliest: number | undefined;

  override async initialize(): Promise<void> {
    const { order, draft } = this.params;
    const { id_ditta, cod_dep, des_dep, depositi } = order.value;
    const begun = draft.cod_dep ? draft : { ...draft, cod_dep, des_dep: des_dep || depositi.find(({ cod }) => cod === cod_dep)?.desc || '' };
    this.row = { order, draft: signal(begun) };
    this.vat = vatChoices(byId(await vatCodesOf(id_ditta)));
    const filled = { order, draft: signal(begun) };
    this.earliest = await prepareDelivery(db, filled);
    this.filled = filled.draft.value;
    const entered = Object.entries(this.row.draft.value).filter(([field, value]) => value !== begun[field as keyof PlainDraft]); // by a quick user, meanwhile
    this.row.draft.value = { ...this.filled, ...Object.fromEntries(entered) };
    this.stock = await readStock(db, this.row);
    if (isIncomplete(this.row.draft.value)) await tell(text('mob.Doc_InfoMancantiTagCol'));
  }

  protected override entries(): unknown {
    const { qta, qt2, cod_conf, qta_conf, p1, p2, p3, p4, p5, p6, id_iva, tp_movimento, dt_consegna, cod_dep, des_artsos, note } = this.row.draft.value;
    return [qta, qt2, cod_conf, qta_conf, priceOf(this.row.draft.value), p1, p2, p3, p4, p5, p6, id_iva, tp_movimento, dt_consegna, cod_dep, des_artsos, note];
  }

  protected override render(): TemplateResult {
    const { row, row: { draft: { value: draft } } } = this;
    const { cod_art, des_art, des_artsos, note, nuovaRiga } = draft;
    const header = row.order.value;
    return html`
      <header class="panel-head">
        <h2 id="idInsRigaNoTCTitle">${text(nuovaRiga ? 'mob.Doc_InserisciRigo' : 'mob.Doc_ModificaRigo')}</h2>
        ${hidesPrices(header) ? nothing : html`<span id="idInsRigaNoTCTotLabel">${amount(formatted(draftAmount(draft)), currencySign(header.cod_div), 'total')}</span>`}
      </header>
      <div class="panel-body">
        <div class="read"><div class="row-text"><p class="row-line">${cod_art}${variantOf(draft)}</p><h3 class="row-title">${des_artsos || des_art}</h3></div></div>
        <div class="fields">${quantityFields(row)}${priceField(row)}</div>
        <div class="fields">${discountFields(row)}</div>
        <div class="fields">
          ${vatField(row, this.vat)}${deliveryField(row, this.earliest)}${giftField(row)}
          ${warehouseFields(row, this.stock, () => act(async () => { this.stock = await refreshStock(db, row); }, text('mob.Load_LoadDisp')))}
          ${this.description()}
          ${hasTypedNotes(header) ? nothing : html`
            <label class="field long">
              <span class="label">${text('mob.Doc_Note')}</span>
              <textarea id="idInsRigaNoTCNoteField" rows="2" .value=${note} @input=${({ target }: Changed<HTMLTextAreaElement>) => change(row, { note: target.value })}></textarea>
            </label>`}
        </div>
        ${this.more()}
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn danger" id="idInsRigaNoTCDeleteButton" ?disabled=${nuovaRiga} @click=${this.delete}>${text('mob.Doc_Cancella')}</button>
        <button type="button" class="btn" id="idInsRigaNoTCCancelButton" @click=${back}>${text('mob.Doc_Annulla')}</button>
        <button type="button" class="btn main" id="idInsRigaNoTCSaveButton" ?disabled=${isIncomplete(draft)} @click=${this.save}>${text('mob.Doc_Salva')}</button>
      </footer>`;
  }

  /** The field only begins with the description, which may change while the user types: without one of its own the row has that of the article. */
  private description(): TemplateResult {
    const { des_artsos, des_art } = this.row.draft.value;
    return html`
      <label class="field long">
        <span class="label">${text('mob.Doc_Descrizione')}</span>
        <input id="idInsRigaNoTCDesField" value=${des_artsos || des_art} @input=${({ target }: Changed<HTMLInputElement>) => change(this.row, { des_artsos: target.value })} />
      </label>`;
  }

  /** The buttons for other prices, and for what the server has of the article. */
  private more(): TemplateResult {
    const { order: { value: header }, draft: { value: { id_listino_promo, promo_attiva, id_articolo, cod_art, des_art, des_artsos } } } = this.row;
    const article = { id_articolo, cod_art, description: des_artsos || des_art };
    const showAttachments = (): Promise<void> => act(async () => {
      if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
      await open('allegatiPanel', { owner: attachmentsOfArticle(db, { company: header.id_ditta, id: Number(id_articolo) }) });
    });
    return html`
      <div class="line">
        ${hasArticleAttachments() ? html`<button type="button" class="btn" id="idBtnAllegatiArt" @click=${showAttachments}>${text('mob.G_Allegati')}</button>` : nothing}
        ${showsLastPrices() ? html`
          <button type="button" class="btn" id="idUPVNoTcButton" @click=${() => act(() => idOrd_getUltimiPrezziVendita(db, article, header))}>${text('mob.Doc_UltimiPrezziVenditaSigla')}</button>` : nothing}
        ${id_listino_promo ? html`
          <button type="button" class="btn" id="idPromoNoTcButton" aria-pressed=${promo_attiva} @click=${() => act(() => switchPromotion(db, this.row))}>${text('mob.Doc_Promo')}</button>` : nothing}
      </div>`;
  }

  private readonly save = (): Promise<void> => act(async () => {
    await this.begun; // otherwise a quick tap would deliver a copy in the past
    const draft = this.row.draft.value;
    if (isChanged(this.params.draft) || isChanged({ ...draft, opened: this.filled })) await saveRow(db, this.row);
    this.close(draft);
  });

  private readonly delete = (): Promise<void> => act(async () => {
    if (await deleteRow(db, this.row)) this.close(this.row.draft.value);
  });
}

/** The colour and the size of a row. */
function variantOf({ cod_colore, des_colore, cod_taglia }: PlainDraft): string {
  const colour = [cod_colore, des_colore].filter(Boolean).join(' - ');
  return [colour && ` · ${text('mob.Doc_Colore')} ${colour}`, cod_taglia && ` · ${text('mob.Doc_Taglia')} ${cod_taglia}`].filter(Boolean).join('');
}
