import type { Signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import type { Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { typesOf } from '../../configuration.ts';
import { anyDocument, anyMail, type DocumentFilter, type MailFilter } from '../filter.ts';

declare global {
  interface Elements { idFiltroDoc: DocumentFilterPanel; idFiltroMail: MailFilterPanel }
}

interface Params<Filter> {
  readonly filter: Signal<Filter>;
  /** Whether the states can be chosen, too. The documents of the ERP have none. */
  readonly states: boolean;
  /** Whether the list shows the documents of several customers. */
  readonly named: boolean;
}

type Group<Filter> = readonly [key: keyof Filter & string, label: string, options: Options];

abstract class FilterPanel<Filter extends DocumentFilter | MailFilter> extends Screen<Params<Filter>> {
  override readonly panel = true;
  override readonly low = true;
  protected abstract readonly caption: string;
  protected abstract readonly anything: Filter;
  protected abstract readonly groups: readonly Group<Filter>[];
  @state() private types: Options = [];

  override get anchor(): Element | null {
    return document.getElementById('idOpenFiltroDocButton');
  }

  override async initialize(): Promise<void> {
    this.types = (await typesOf(getIdDitta())).map(({ cod, des }) => [cod, `${cod} - ${des}`]);
  }

  protected override render(): TemplateResult {
    const { filter, states, named } = this.params;
    const input = (key: 'number' | 'name' | 'subject', label: string, mode = 'text'): TemplateResult => html`
      <ion-input class="field" label=${label} label-placement="stacked" inputmode=${mode} ${bind(filter as Signal<DocumentFilter>, key)}></ion-input>`;
    return html`
      ${panelHead(this.caption)}
      <div class="panel-body">
        <div class="fields">
          ${states ? this.groups.map(([key, label, options]) => this.choice(key, label, [['', text('mob.Doc_Tutti')], ...options])) : ''}
          ${this.choice('code', text('mob.Doc_CodDoc'), this.types)}
          ${input('number', text('mob.Doc_NumDoc'), 'numeric')}
          ${named ? [input('name', text('mob.CD_RagSoc')), input('subject', text('mob.CD_CodSog'))] : ''}
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => { filter.value = this.anything; }}>${text('mob.CD_Cancella')}</button>
        <button type="button" class="btn main" @click=${() => this.close()}>${text('mob.Ris_Ricerca')}</button>
      </footer>`;
  }

  private choice(key: keyof Filter & string, label: string, options: Options): TemplateResult {
    const { filter } = this.params;
    const change = ({ target }: Changed<SelectField>): void => { filter.value = { ...filter.value, [key]: target.value }; };
    return html`<select-field label=${label} ?clearable=${key === 'code'} .value=${filter.value[key] as string} .options=${options} @ionChange=${change}></select-field>`;
  }
}

/** The filter of the documents. */
@screen('idFiltroDoc')
export class DocumentFilterPanel extends FilterPanel<DocumentFilter> {
  protected override readonly caption = text('mob.Doc_FiltroDoc');
  protected override readonly anything = anyDocument;
  protected override readonly groups: readonly Group<DocumentFilter>[] = [
    ['stato', text('mob.Doc_Stato'), [['C', text('mob.Doc_Confermato')], ['P', text('mob.Doc_Provvisorio')]]],
    ['sent', text('mob.Doc_Invia'), [['S', text('mob.Doc_Inviati')], ['N', text('mob.Doc_NonInviati')], ['ERR', text('mob.Doc_ConErrori')]]],
  ];
}

/** The filter of the mails with documents. */
@screen('idFiltroMail')
export class MailFilterPanel extends FilterPanel<MailFilter> {
  protected override readonly caption = text('mob.Doc_FiltroMail');
  protected override readonly anything = anyMail;
  protected override readonly groups: readonly Group<MailFilter>[] = [
    ['erp', text('mob.G_Documenti'), [['N', text('mob.G_DocInCorso')], ['S', text('mob.G_Consolidati')]]],
    ['sent', text('mob.Doc_Invia'), [['N', text('mob.Doc_Da_Inviare')], ['OK', text('mob.Doc_Inviati')], ['ERR', text('mob.Doc_ConErrori')]]],
  ];
}
