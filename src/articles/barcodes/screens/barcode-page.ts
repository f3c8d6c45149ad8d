import { signal } from '@preact/signals-core';
import { cameraOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { currencySign, formatted, priceDecimals, rounded, big } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { idCat_controllaArticoloInDoc } from '#catalogue/add-article.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { whenScanned } from '#device/hand-scanner.ts';
import { canScan } from '#device/scanner.ts';
import type { Order } from '#documents/header.ts';
import { addScanned } from '#documents/rows/quick.ts';
import { act, attempt } from '#ui/act.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, icon, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField } from '#ui/search-field.ts';
import { activeScreen, open } from '#ui/stack.ts';
import '../../parts/document-label.ts';
import { changeOf, type Change } from '../log.ts';
import { idBar_cercaBarcode } from '../search.ts';

declare global {
  interface Elements { idBarcodePage: BarcodePage }
}

/** Adds articles to a document by their barcodes, which are typed, scanned, or read with the camera. */
@screen('idBarcodePage')
export class BarcodePage extends Screen<Order> {
  /** What was changed here, the newest first. */
  @state() private changes: readonly Change[] = [];
  private readonly code = signal('');
  /** Whether an article is added once for each scan, without opening its row. */
  private quick = setting('INBCR') === 'S';
  /** Is resolved when the last code is done. A scanner can be faster than that. */
  private last = Promise.resolve();
  private readonly left = new AbortController();

  override async initialize(): Promise<void> {
    const isOn = (): boolean => activeScreen.value === this || activeScreen.value?.params?.order === this.params; // the colours of an article have a page of their own
    whenScanned({ isOn, tell: (code) => this.search(code), signal: this.left.signal });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.left.abort();
  }

  /** The page gives the focus to its field, so that the user can type there at once. */
  override focus(): void {
    this.querySelector('input')?.focus();
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.Doc_Barcode'), { about: this.params.value.ragSoggetto, ids: { title: 'idBarcodeTitle' } })}
      <div class="tools">
        ${searchField({
          placeholder: text('mob.CT_Barcode'), typed: this.code, search: this.cerca, ids: { field: 'idBarcodeSearchField', button: 'idBarcodeSearchButton' },
        })}
        <button type="button" class="btn" id="idBarcodeCameraBtn" ?hidden=${!canScan()} @click=${this.scan}>${icon(cameraOutline, text('mob.CT_Barcode'))}</button>
      </div>
      ${setting('INBCR') === 'S' ? html`
        <ion-item lines="full"><ion-toggle id="idBarcodeInsRapidoCheck" .checked=${this.quick} @ionChange=${this.setQuick}>${text('mob.Doc_InsRapido')}</ion-toggle></ion-item>` : nothing}
      <div class="scroll read"><div id="listaArtInseriti">${repeat(this.changes, (change) => change, this.changed)}</div></div>
      <footer class="foot"><document-label id="idBarcodeDocInCorsoLabel" .order=${this.params} total></document-label></footer>`;
  }

  private setQuick({ target }: Event): void {
    this.quick = (target as HTMLIonToggleElement).checked;
  }

  private readonly cerca = (): void => {
    const typed = this.code.value.trim();
    if (typed) this.search(typed);
    this.code.value = ''; // for the next one
  };

  /** Adds the article with a code, after those before it. */
  private search(code: string): void {
    this.last = this.last.then(() => act(() => this.add(code))).then(() => this.focus());
  }

  private async add(code: string): Promise<void> {
    const order = this.params;
    const article = await idBar_cercaBarcode(db, order.value, code);
    const added = this.quick ? await addScanned(db, order, article) : undefined;
    const row = added ?? await idCat_controllaArticoloInDoc(db, order, article);
    const change = row && await changeOf(db, order.value, article, row);
    if (change) this.changes = [change, ...this.changes];
    if (added && change) {
      const quantity = `${formatted(change.quantity, Number(setting('DECQT')))} ${change.unit}`;
      void idS_mostraMessaggio(`${text('mob.Doc_InserimentoRiuscito')} - ${text('mob.Doc_NuovaQta')} : ${quantity}`, 5000, 'center');
    }
  }

  private scan(): void {
    void attempt(async () => {
      const code = await open('barcodeCamera');
      if (code) this.search(code);
    });
  }

  /** A change in the log. It says the price also in a document that hides prices, as the total below does, so that the user can check what he has scanned. */
  private readonly changed = ({ cod_art, descr_art, change, price, unit }: Change): TemplateResult => {
    const quantity = formatted(change, Number(setting('DECQT')));
    const cost = amount(formatted(price ?? rounded(big(0)), priceDecimals.value), `${currencySign(this.params.value.cod_div)}/${unit}`);
    return listRow({ code: cod_art ?? '', title: descr_art ?? '', end: html`${cost}${amount(Number(change) > 0 ? `+${quantity}` : quantity, unit)}` });
  };
}
