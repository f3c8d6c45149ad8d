import { signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import '#ui/paged-list.ts';
import { panelHead } from '#ui/page-head.ts';
import { listRow, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import { numberedPages, type Source } from '#ui/source.ts';
import { kindIcon } from '../../parts/person-icons.ts';
import { att_ricercaSogProsp, type SubjectMatch } from '../search.ts';

declare global {
  interface Elements { ricercaSoggettiProspect: SubjectPicker }
}

/** Searches for a customer, supplier or prospect, and answers with the one that is tapped. */
@screen('ricercaSoggettiProspect')
export class SubjectPicker extends Screen<{ readonly offline?: boolean; readonly company?: number }, SubjectMatch> {
  override readonly panel = true;
  @state() private kind: 'S' | 'P' = 'S';
  /** The search under way. */
  @state() private source?: Source<SubjectMatch>;
  private readonly typed = signal('');

  protected override render(): TemplateResult {
    const kinds: Options = [['S', text('mob.Att_Soggetto')], ...(setting('PROSP') === 'S' ? [['P', text('mob.Att_Prospect')] as const] : [])];
    return html`
      ${panelHead(text('mob.Att_SogProsp'))}
      <div class="tools">
        <select-field id="tpSogAttivita" label=${text('mob.Att_Tipo')} .value=${this.kind} .options=${kinds}
          @ionChange=${({ target }: Changed<SelectField>) => { this.kind = target.value as 'S' | 'P'; }}></select-field>
        ${searchField({
          placeholder: text('mob.Att_CercaSogPlaceholder'), typed: this.typed, search: this.cerca, autofocus: true,
          ids: { field: 'searchSogAttivita', button: 'buttonSearch' },
        })}
      </div>
      ${this.source
        ? html`<paged-list id="listaSogAttivita" .source=${this.source} .key=${({ id_ele }: SubjectMatch) => id_ele} .row=${this.row}></paged-list>`
        : html`<div class="scroll">${searchHint(this.cerca)}</div>`}`;
  }

  private readonly cerca = (): void => {
    const pageOf = att_ricercaSogProsp(db, { kind: this.kind, text: this.typed.value.trim(), ...this.params });
    this.source = numberedPages(async (page) => {
      const records = [...await pageOf(page)];
      return { records, last: records.length === 0 };
    });
  };

  private readonly row = (match: SubjectMatch): TemplateResult => {
    const { tp_ele, cod_ele, rag_soc_1, rag_soc_2, indirizzo, cap_zipcode, localita, prov, nazione } = match;
    const title = [rag_soc_1, rag_soc_2].filter(Boolean).join(' ');
    return listRow({
      kind: kindIcon(tp_ele === 'P' || tp_ele === 'F' ? tp_ele : 'S'),
      code: cod_ele ?? '',
      title,
      name: [title, cod_ele].filter(Boolean).join(', '),
      lines: [[indirizzo, cap_zipcode, localita, prov, nazione].filter(Boolean).join(' ')],
      open: () => this.close(match),
    });
  };
}
