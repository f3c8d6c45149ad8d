import { signal } from '@preact/signals-core';
import { cameraOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { canScan } from '#device/scanner.ts';
import { documentHeader } from '#documents/header.ts';
import { act, attempt } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField } from '#ui/search-field.ts';
import { open } from '#ui/stack.ts';
import { articleTile } from '../../parts/article-tile.ts';
import '../../parts/document-label.ts';
import type { PricedArticle } from '../../priced-article.ts';
import { idBar_cercaBarcode, idBar_DatiLettiDaCodice } from '../search.ts';

declare global {
  interface Elements { idBarcodePage: BarcodePage }
}

/** Finds articles for the document in progress by their barcodes, which are typed, scanned, or read with the camera. */
@screen('idBarcodePage')
export class BarcodePage extends Screen {
  @state() private found?: PricedArticle | undefined;
  private readonly code = signal('');

  /** The page gives the focus to its field, so that a scanner can write there at once. */
  override focus(): void {
    this.querySelector('input')?.focus();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    idBar_DatiLettiDaCodice.value = {}; // rows that are added elsewhere have nothing to do with it
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.Doc_Barcode'), { about: documentHeader.value!.ragSoggetto, ids: { title: 'idBarcodeTitle' } })}
      <div class="tools">
        ${searchField({
          placeholder: text('mob.CT_Barcode'), typed: this.code, search: this.cerca, ids: { field: 'idBarcodeSearchField', button: 'idBarcodeSearchButton' },
        })}
        <button type="button" class="btn" id="idBarcodeCameraBtn" ?hidden=${!canScan()} @click=${this.scan}>${icon(cameraOutline, text('mob.CT_Barcode'))}</button>
      </div>
      <ion-content class="read">${this.found ? articleTile(this.found) : nothing}</ion-content>
      <ion-footer><document-label id="idBarcodeDocInCorsoLabel" total></document-label></ion-footer>`;
  }

  private readonly cerca = async (): Promise<void> => {
    const code = this.code.value;
    if (!code) return;
    this.code.value = ''; // for the next one
    this.found = undefined;
    await act(async () => { this.found = await idBar_cercaBarcode(db, code); });
    this.focus();
  };

  private scan(): void {
    void attempt(async () => {
      this.code.value = await open('barcodeCamera') ?? '';
      await this.cerca();
    });
  }
}
