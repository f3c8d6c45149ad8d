import { signal, type ReadonlySignal, type Signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { text } from '#base/texts.ts';
import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import { idArt_cercaImgColori } from '#articles/pictures/colours.ts';
import { showsLastPrices } from '#core/company/modules.ts';
import { idP_isMODIVA } from '#core/company/rights.ts';
import { db } from '#database/db.ts';
import { vatCodesOf } from '#documents/configuration.ts';
import type { Order } from '#documents/header.ts';
import { idOrd_getUltimiPrezziVendita } from '#documents/last-sales/last-sales.ts';
import type { ColourDraft } from '#documents/rows/draft.ts';
import { changedIn, idO_salvaRigaTC } from '#documents/rows/save-colours.ts';
import { byId, NO_VAT, vatChoices } from '#documents/rules/vat.ts';
import { act, attempt } from '#ui/act.ts';
import { ask } from '#ui/dialogs.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import type { Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import '../colours.css';
import { withDates } from '../deliveries.ts';
import '../parts/colour-row.ts';
import { columnsOf, type Column } from '../rules/columns.ts';
import { visible } from '../rules/entries.ts';
import { leftOutText } from '../rules/left-out.ts';
import { withScan } from '../rules/scan.ts';
import { sizesOf } from '../sizes.ts';

declare global {
  interface Elements { idInsRigaTC: ColourEditor }
}

interface Params {
  readonly order: Order;
  readonly draft: ColourDraft;
  /** What the barcode says by which the article was found. */
  readonly reading?: BarcodeReading | undefined;
}

/** The quantities of an article by colour and size. It answers with them when they are saved. */
@screen('idInsRigaTC')
export class ColourEditor extends FormScreen<Params, ColourDraft> {
  private draft!: Signal<ColourDraft>;
  /** The colours with the dates that the editor has filled in itself. These are no change, otherwise the order would be sent again. */
  private filled!: ColourDraft;
  @state() private columns: readonly Column[] = [];
  @state() private vat: Options = [];
  /** The pictures of the colours, by the id of the colour. */
  @state() private images: Readonly<Record<string, ReadonlySignal<string> | undefined>> = {};

  override async initialize(): Promise<void> {
    const { order: { value: header }, draft: begun, reading = {} } = this.params;
    this.filled = begun;
    this.draft = signal(begun);
    void attempt(async () => { this.vat = vatChoices(byId(await vatCodesOf(header.id_ditta))); });
    const [sizes, { cod_art, qtaColTag }] = await Promise.all([sizesOf(db, begun.id_articolo), withDates(db, header, begun)]);
    this.columns = columnsOf(sizes, qtaColTag, text('mob.Doc_Qta'));
    this.filled = { ...begun, qtaColTag };
    this.change({ qtaColTag }); // the user may have changed the description already
    this.draft.value = withScan(this.draft.value, reading);
    const images = await idArt_cercaImgColori(qtaColTag.map((entry) => ({ ...entry, cod_art })));
    this.images = Object.fromEntries(qtaColTag.map(({ id_colore }, i) => [id_colore, images[i]]));
  }

  protected override entries(): unknown {
    const { des_artsos, id_iva, qtaColTag } = this.draft.value;
    return [des_artsos, id_iva, qtaColTag.map(({ taglie, prezzo, sco1, sco2, sco3, others, dt_cons, tp_movimento, hidden }) =>
      [taglie, prezzo, sco1, sco2, sco3, others, dt_cons, tp_movimento, hidden])];
  }

  protected override render(): TemplateResult {
    const { draft: { value: draft }, params: { order } } = this;
    return html`
      ${pageHead(text('mob.Doc_InserisciRigo'), { about: html`<span id="idInsRigaTCCodField">${draft.cod_art}</span>` })}
      <div class="scroll">
        <div class="fields tools variants-head">${this.common(draft)}</div>
        <div id="idInsRigaTCGrid">${this.columns.length ? repeat(visible(draft), ({ id_array }) => id_array, (entry) => html`
          <colour-row .order=${order} .draft=${this.draft} .entry=${entry} .columns=${this.columns} .image=${this.images[entry.id_colore]} unit=${draft.cod_um ?? ''}></colour-row>`) : nothing}
        </div>
      </div>
      <footer class="foot"><div class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.Doc_Annulla')}</button>
        <button type="button" class="btn main" id="idInsRigaTCSaveButton" @click=${this.save}>${text('mob.Doc_Salva')}</button>
      </div></footer>`;
  }

  /** What all colours have in common. */
  private common({ id_articolo, cod_art, des_art, des_artsos, id_iva }: ColourDraft): TemplateResult {
    const description = des_artsos || des_art;
    return html`
      <ion-input id="idInsRigaTCDesField" class="field" autocapitalize="sentences" label=${text('mob.Doc_Descrizione')} label-placement="stacked" .value=${description}
        @ionInput=${({ target }: Changed<HTMLIonInputElement>) => this.change({ des_artsos: String(target.value ?? '') })}></ion-input>
      <select-field id="idInsRigaTCIvaField" label=${text('mob.Doc_IVA')} .value=${id_iva ?? NO_VAT} .options=${this.vat} ?disabled=${!idP_isMODIVA()}
        @ionChange=${({ target }: Changed<SelectField>) => this.chooseVat(String(target.value))}></select-field>
      ${showsLastPrices() ? html`
        <button type="button" class="btn" @click=${() => act(() => idOrd_getUltimiPrezziVendita(db, { id_articolo, cod_art, description }, this.params.order.value))}>
          ${text('mob.Doc_UltimiPrezziVenditaSigla')}
        </button>` : nothing}`;
  }

  private change(next: Partial<ColourDraft>): void {
    this.draft.value = { ...this.draft.value, ...next };
  }

  private chooseVat(id: string): void {
    this.change({ id_iva: id, des_iva: this.vat.find(([value]) => value === id)?.[1] ?? '' });
  }

  private readonly save = (): Promise<void> => act(async () => {
    const draft = this.draft.value;
    const isChange = [this.params.draft, { ...draft, opened: this.filled }].some((one) => changedIn(one).length > 0);
    const leftOut = isChange ? await idO_salvaRigaTC(db, this.params.order, draft, { interactive: true }) : [];
    this.close(draft);
    if (leftOut.length) await ask(text('mob.Doc_RigheNonInserite'), leftOutText(draft.cod_art, leftOut));
  });
}
