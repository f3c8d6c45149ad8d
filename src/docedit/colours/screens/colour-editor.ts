import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { text } from '#base/texts.ts';
import { idBar_DatiLettiDaCodice } from '#articles/barcodes/search.ts';
import { idArt_cercaImgColori } from '#articles/pictures/colours.ts';
import { getWhoami } from '#core/company/modules.ts';
import { idP_isMODIVA } from '#core/company/rights.ts';
import { db } from '#database/db.ts';
import { vatCodesOf } from '#documents/configuration.ts';
import { documentHeader } from '#documents/header.ts';
import { idOrd_getUltimiPrezziVendita } from '#documents/last-sales/last-sales.ts';
import { rowDraft, type ColourDraft } from '#documents/rows/draft.ts';
import { idO_salvaRigaTC } from '#documents/rows/save-colours.ts';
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

const edited = (): ColourDraft => rowDraft.value as ColourDraft;
const change = (next: Partial<ColourDraft>): void => { rowDraft.value = { ...edited(), ...next, salvato: false }; };

/** The quantities of an article by colour and size. It answers with true when they are saved. */
@screen('idInsRigaTC')
export class ColourEditor extends FormScreen<void, true> {
  @state() private columns: readonly Column[] = [];
  @state() private vat: Options = [];
  /** The pictures of the colours, by the id of the colour. */
  @state() private images: Readonly<Record<string, string | undefined>> = {};

  override async initialize(): Promise<void> {
    void attempt(async () => { this.vat = vatChoices(byId(await vatCodesOf(documentHeader.value!.id_ditta))); });
    const [sizes, draft] = await Promise.all([sizesOf(db, edited().id_articolo), withDates(db, edited())]);
    this.columns = columnsOf(sizes, draft.qtaColTag, text('mob.Doc_Qta'));
    rowDraft.value = draft;
    rowDraft.value = withScan(draft, idBar_DatiLettiDaCodice.value);
    const { cod_art, qtaColTag } = draft;
    const images = await idArt_cercaImgColori(qtaColTag.map((entry) => ({ ...entry, cod_art })));
    this.images = Object.fromEntries(qtaColTag.map(({ id_colore }, i) => [id_colore, images[i]]));
  }

  protected override entries(): unknown {
    const { des_artsos, id_iva, qtaColTag } = edited();
    return [des_artsos, id_iva, qtaColTag.map(({ taglie, prezzo, sco1, sco2, sco3, dt_cons, tp_movimento, hidden }) =>
      [taglie, prezzo, sco1, sco2, sco3, dt_cons, tp_movimento, hidden])];
  }

  protected override render(): TemplateResult {
    const draft = edited();
    return html`
      ${pageHead(text('mob.Doc_InserisciRigo'), { about: html`<span id="idInsRigaTCCodField">${draft.cod_art}</span>` })}
      <ion-content>
        <div class="fields tools variants-head">${this.common(draft)}</div>
        <div id="idInsRigaTCGrid">${this.columns.length ? repeat(visible(draft), ({ id_array }) => id_array, (entry) => html`
          <colour-row .entry=${entry} .columns=${this.columns} .image=${this.images[entry.id_colore]} unit=${draft.cod_um ?? ''}></colour-row>`) : nothing}
        </div>
      </ion-content>
      <ion-footer><div class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.Doc_Annulla')}</button>
        <button type="button" class="btn main" id="idInsRigaTCSaveButton" @click=${this.save}>${text('mob.Doc_Salva')}</button>
      </div></ion-footer>`;
  }

  /** What all colours have in common. */
  private common({ id_articolo, cod_art, des_art, des_artsos, id_iva }: ColourDraft): TemplateResult {
    const description = des_artsos || des_art;
    return html`
      <ion-input id="idInsRigaTCDesField" class="field" label=${text('mob.Doc_Descrizione')} label-placement="stacked" .value=${description}
        @ionInput=${({ target }: Changed<HTMLIonInputElement>) => change({ des_artsos: String(target.value ?? '') })}></ion-input>
      <select-field id="idInsRigaTCIvaField" label=${text('mob.Doc_IVA')} .value=${id_iva ?? NO_VAT} .options=${this.vat} ?disabled=${!idP_isMODIVA()}
        @ionChange=${({ target }: Changed<SelectField>) => this.chooseVat(String(target.value))}></select-field>
      ${getWhoami() === 'QUORTENEL' ? nothing : html`
        <button type="button" class="btn" @click=${() => act(() => idOrd_getUltimiPrezziVendita(db, { id_articolo, cod_art, description }))}>
          ${text('mob.Doc_UltimiPrezziVenditaSigla')}
        </button>`}`;
  }

  private chooseVat(id: string): void {
    change({ id_iva: id, des_iva: this.vat.find(([value]) => value === id)?.[1] ?? '' });
  }

  private readonly save = (): Promise<void> => act(async () => {
    const { cod_art } = edited();
    const leftOut = await idO_salvaRigaTC(db, { interactive: true });
    this.close(true);
    if (leftOut.length) await ask(text('mob.Doc_RigheNonInserite'), leftOutText(cod_art, leftOut));
  });
}
