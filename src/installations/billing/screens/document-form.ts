import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { combined } from '#base/changes.ts';
import { noonOf } from '#base/dates.ts';
import { FieldFailure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import { steps, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import type { StoredWork } from '../../work/list.ts';
import type { WorkPlace } from '../../work/place.ts';
import { choicesFor, type Choices } from '../choices.ts';
import { idImp_generaDocumentoRicambi, type NewDocument } from '../generate.ts';
import type { ChosenType } from '../types.ts';

declare global {
  interface Elements { workDocument: DocumentForm }
}

interface Wanted extends ChosenType { readonly place: WorkPlace; readonly rows: readonly StoredWork[] }

const NOBODY = '-1';

/** The second step from the work on a case to a sales document: the user fills in its head. It answers with true when the document is made. */
@screen('workDocument')
export class DocumentForm extends FormScreen<Wanted, true> {
  @state() private choices: Choices = { seasons: [], payments: [], mayPay: false, consignees: [] };
  @state() private date: number | null = Date.now();
  private entry = { id_esercizio: '', cod_pagamento: '', id_destinatario: NOBODY, nr_doc_web: '', suffisso: '', cod_stato: '' };

  protected override entries(): unknown {
    return [this.entry, this.date];
  }

  override async initialize(): Promise<void> {
    const { place, rows, type } = this.params;
    const empty = { ...this.entry };
    this.choices = await choicesFor(db, place, type);
    const agreed = rows.some(({ rif_id_doc_r }) => rif_id_doc_r) ? place.agreement : undefined;
    const [season, another] = this.choices.seasons;
    const states = (type.ls_stati_doc ?? []).map(({ cod }) => cod);
    const proposed = {
      id_esercizio: season && !another ? String(season[0]) : '',
      cod_pagamento: agreed?.cod_pag || place.party.terms.cdp || '',
      id_destinatario: String(agreed?.id_dest || NOBODY),
      nr_doc_web: this.hasNumber && place.settings.NDOPR === 'S' ? (place.head.numero ?? '').replace(/\D/g, '') : '',
      suffisso: '',
      cod_stato: [agreed?.cod_stato, type.stato_def].find((code) => code && states.includes(code)) ?? '',
    };
    this.entry = combined(this.entry, proposed, [empty]); // a quick user has filled in something already
  }

  /** Whether the user types the number of the document. */
  private get hasNumber(): boolean {
    const { numpr, tp_numer } = this.params.type;
    return numpr !== 'S' && ['M', 'L'].includes(tp_numer ?? '');
  }

  protected override render(): TemplateResult {
    const { entry, choices, params: { place: { head }, type, title } } = this;
    const states = (type.ls_stati_doc ?? []).map(({ cod, val }) => [cod, val] as const);
    return html`
      ${pageHead(`${text('mob.Pra_Pratica')} ${head.numero}`, { about: head.rag_soc })}
      ${steps(title, 2, 2)}
      <div class="scroll"><div class="panel-body"><div class="fields">
        ${this.hasNumber ? html`
          <ion-input class="field" id="nrDocumento" inputmode="numeric" label-placement="stacked" label=${text('mob.Doc_NumDoc')} ${bind(entry, 'nr_doc_web')}></ion-input>` : nothing}
        <ion-input class="field" id="suffisso" label-placement="stacked" label=${text('mob.Doc_Suffisso')} ${bind(entry, 'suffisso')}></ion-input>
        <date-field id="dataDocumento" data-field="data" clearable label=${text('mob.Doc_DataDocumento')} .value=${this.date}
          @ionChange=${({ target }: Changed<DateField>) => { this.date = target.value; }}></date-field>
        <select-field id="esercizio" label=${text('mob.Doc_EseStag')} .options=${choices.seasons} ${bind(entry, 'id_esercizio')}></select-field>
        ${states.length > 0 ? html`<select-field id="stato" label=${text('mob.Doc_Stato')} .options=${states} ${bind(entry, 'cod_stato')}></select-field>` : nothing}
        <select-field id="pagamento" label=${text('mob.Doc_Pagamento')} .options=${choices.payments} ?disabled=${!choices.mayPay} ${bind(entry, 'cod_pagamento')}></select-field>
        <select-field class="long" id="destinatari" label=${text('mob.Doc_Destinazione')} .options=${choices.consignees} ${bind(entry, 'id_destinatario')}></select-field>
      </div></div></div>
      <footer class="foot"><div class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" id="avanzaStep" @click=${this.save}>${text('mob.Doc_Salva')}</button>
      </div></footer>`;
  }

  private readonly save = (): Promise<void> => act(async () => {
    const { place: { head }, rows } = this.params;
    await idImp_generaDocumentoRicambi(db, head, rows.map(({ id_pratica_art_app }) => id_pratica_art_app), this.checked());
    this.close(true);
  });

  private checked(): NewDocument {
    const { entry: { id_esercizio, cod_pagamento, id_destinatario, ...typed }, date, params: { type } } = this;
    if (!id_esercizio) throw new FieldFailure(text('mob.Imp_EsercizioMancante'), 'id_esercizio');
    if (!cod_pagamento) throw new FieldFailure(text('mob.Imp_PagamentoMancante'), 'cod_pagamento');
    if (!date) throw new FieldFailure(text('mob.Imp_DataDocumentoMancante'), 'data');
    return {
      cod_pagamento, id_destinatario: id_destinatario === NOBODY ? NOBODY : Number(id_destinatario), id_esercizio: Number(id_esercizio) || id_esercizio,
      data_generazione: noonOf(date), tipo_doc: type.cod, ...Object.fromEntries(Object.entries(typed).filter(([, value]) => value)),
    };
  }
}
