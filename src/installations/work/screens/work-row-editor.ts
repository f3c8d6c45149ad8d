import { lockClosedOutline, searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { currencySign } from '#base/amount.ts';
import { worded } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { idRubr_getAnagrafica } from '#contacts/subject.ts';
import { setting, userName } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, badge, icon, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import '../../installations.css';
import { checkAndSave } from '../confirm.ts';
import { setArticolo, vatOptions } from '../new-row.ts';
import { mayChoosePart } from '../part-prices.ts';
import { priceFields, quantityFields } from '../parts/row-fields.ts';
import type { WorkPlace } from '../place.ts';
import { amountsOf } from '../rules/amounts.ts';
import { dateLimits } from '../rules/date-limits.ts';
import { figure } from '../rules/figure.ts';
import { idImp_getTipiRicambioAbilitati, rowTypes, type RowType } from '../rules/row-types.ts';
import { onDay, type WorkArticle, type WorkRow } from '../rules/work-row.ts';
import { idImp_eliminaRicambio } from '../save.ts';

declare global {
  interface Elements { ricambiImpiantoEdit: WorkRowEditor }
}

const nameOf = ({ cod_art, descr_art }: WorkArticle): string => (cod_art ? `${cod_art} - ${descr_art}` : text('mob.Imp_ArtNonInAnagrafica'));

interface Wanted { readonly place: WorkPlace; readonly row: WorkRow }

/** The form for a row of work. One that is part of a document can only be read. */
@screen('ricambiImpiantoEdit')
export class WorkRowEditor extends FormScreen<Wanted> {
  @state() private row!: WorkRow;
  @state() private users: Options = [];
  @state() private vat: Options = [];

  protected override entries(): unknown {
    return this.row;
  }

  override async initialize(): Promise<void> {
    const { place: { head }, row } = this.params;
    this.row = row;
    const users = await idRubr_getAnagrafica(db, 'U', '', head.id_ditta!);
    const me = [Number(setting('id_utente')), userName()] as const;
    const others = users.map(({ id_qel, rag_soc_1, rag_soc_2 }) => [id_qel!, [rag_soc_1, rag_soc_2].filter(Boolean).join(' ')] as const);
    this.users = others.some(([id]) => id === me[0]) ? others : [me, ...others];
    this.vat = await vatOptions(head.id_ditta!);
  }

  /** Whether the row is part of a document. */
  private get isFixed(): boolean {
    return this.row.sn_doc_generato === 'S';
  }

  private readonly change = (changes: Partial<WorkRow>): void => { this.row = { ...this.row, ...changes }; };

  protected override render(): TemplateResult {
    const { row, isFixed, params: { place: { settings } } } = this;
    const isFree = settings.FLGRM === 'G' && row.sn_garanzia === 'S';
    const sum = amount(figure(amountsOf(row).net), currencySign(row.article?.cod_divisa), 'total');
    return html`
      ${pageHead(text(rowTypes[row.tipo_rigo].label), {
        end: html`<div class="totals" id="totale"><div><span>${text('mob.Pra_Totale')}</span>${isFree ? html`<s>${sum}</s>` : sum}</div></div>`,
      })}
      <div class="scroll">
        ${isFixed ? html`<div class="states">${badge('wait', lockClosedOutline, text('mob.Imp_RicambioConDocGenerato'))}</div>` : nothing}
        <div class="panel-body"><div class="fields">
          ${this.basics()}
          ${this.words('descSostitutiva', 'mob.Pra_DescrSostitutiva', 'des_art_sost')}
          ${row.tipo_rigo === 'R' && settings.IARIC === 'S' ? this.words('infoAggiuntiva', 'mob.Pra_InfoAggiuntiva', 'info_1', { limit: 50 }) : nothing}
          ${quantityFields({ row, settings, isFixed, change: this.change })}
          ${priceFields({ row, settings, isFixed, change: this.change, vat: this.vat })}
          ${this.words('noteInterne', 'mob.Pra_NoteInterne', 'note', { limit: 500, rows: 2 })}
          ${this.words('noteDocumento', 'mob.Pra_NoteDocumento', 'note_pub', { limit: 500, rows: 2 })}
        </div></div>
      </div>
      <footer class="foot"><div class="panel-foot">
        <button type="button" class="btn danger" id="cancellaButton" ?disabled=${isFixed || !row.id_pratica_art_app} @click=${this.delete}>${text('mob.Pra_EliminaRicambio')}</button>
        ${isFixed ? nothing : html`<button type="button" class="btn main" id="salvaButton" @click=${this.save}>${text('mob.Pra_SalvaRicambio')}</button>`}
      </div></footer>`;
  }

  /** When, who, what. */
  private basics(): TemplateResult {
    const { row, isFixed, params: { place: { head, settings, node } } } = this;
    const { fixed, min, max } = dateLimits(settings, head.dt_apertura ?? Date.now(), Date.now());
    const types = idImp_getTipiRicambioAbilitati(settings, node).types.map((type) => [type, text(rowTypes[type].label)] as const);
    return html`
      <date-field id="data" label=${text('mob.Pra_dataRicambio')} .value=${row.data_operazione} .min=${min} .max=${max} ?disabled=${isFixed || fixed}
        @ionChange=${({ target }: Changed<DateField>) => this.change({ data_operazione: onDay(target.value!, row.data_operazione ?? undefined) })}></date-field>
      <select-field id="idUtente" label=${text('mob.Pra_Utente')} .value=${row.id_utente ?? ''} .options=${this.users} ?disabled=${isFixed}
        @ionChange=${({ target }: Changed<SelectField>) => this.change({ id_utente: Number(target.value) })}></select-field>
      <select-field id="tipoRigo" label=${text('mob.Pra_Tipo')} .value=${row.tipo_rigo} .options=${types} ?disabled=${isFixed}
        @ionChange=${({ target }: Changed<SelectField>) => this.change({ tipo_rigo: target.value as RowType, article: null })}></select-field>
      ${settings.FLGRM === 'N' ? nothing : html`
        <div class="field" ?readonly=${isFixed}><ion-toggle id="garanzia" justify="space-between" .checked=${row.sn_garanzia === 'S'} ?disabled=${isFixed}
          @ionChange=${({ target }: Changed<HTMLIonToggleElement>) => this.change({ sn_garanzia: target.checked ? 'S' : 'N' })}>${text('mob.Pra_InGaranziaRicambio')}</ion-toggle></div>`}
      <button type="button" class="field long" id="ricercaArticolo" ?disabled=${isFixed} @click=${this.search}>
        <span class="label">${text('mob.Pra_Articolo')}</span>
        <span class="chosen">${row.article ? nameOf(row.article) : nothing}${icon(searchOutline)}</span>
      </button>`;
  }

  private words(id: string, label: TextKey, column: 'des_art_sost' | 'info_1' | 'note' | 'note_pub', { limit, rows = 1 }: { limit?: number; rows?: number } = {}): TemplateResult {
    const type = ({ target }: Event): void => this.change({ [column]: (target as HTMLInputElement).value });
    const content = this.row[column] ?? '';
    return html`
      <label class="field ${rows > 1 ? 'wide' : 'long'}" ?readonly=${this.isFixed}>
        <span class="label">${text(label)}</span>
        ${rows > 1
          ? html`<textarea id=${id} rows=${rows} maxlength=${limit ?? nothing} .value=${content} ?disabled=${this.isFixed} @input=${type}></textarea>`
          : html`<input id=${id} maxlength=${limit ?? nothing} .value=${content} ?disabled=${this.isFixed} @input=${type} />`}
      </label>`;
  }

  private readonly search = (): Promise<void> => act(async () => {
    const { place } = this.params;
    if (!await mayChoosePart(db, place)) return;
    const chosen = await open('ricercaArticoliRicambiImpianto', { place, type: this.row.tipo_rigo });
    if (chosen) this.row = await setArticolo(db, place, this.row, chosen.article);
  });

  private readonly save = (): Promise<void> => act(async () => {
    if (await checkAndSave(db, this.params.place, this.row)) this.close();
  });

  private readonly delete = (): Promise<void> => act(async () => {
    if (!await askToDestroy('', text('mob.Imp_confEliminaRicambio'), text('mob.Pra_EliminaRicambio'))) return;
    await idImp_eliminaRicambio(db, this.params.place.head, this.row)
      .catch(worded((reason) => `${text('mob.Imp_ErroreSalvataggio')} : ${reason}`));
    this.close();
  });
}
