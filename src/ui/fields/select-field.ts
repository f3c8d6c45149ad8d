import { checkmarkOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { icon } from '../pieces.ts';
import { screen } from '../screen.ts';
import { open } from '../stack.ts';
import { ChoiceField, Picker, pickerHead } from './picked-field.ts';

declare global {
  interface Elements { selectPicker: SelectPicker }
}

export type Options = readonly (readonly [value: string | number, text: string])[];

interface SelectChoice { anchor: Element; label: string; value: string | number; options: Options; clearable?: boolean | undefined; none?: string }

/** A field for one of several values. It is '' when the field is empty. */
@customElement('select-field')
export class SelectField extends ChoiceField<string | number> {
  override value: string | number = '';
  @property({ attribute: false }) options: Options = [];
  /** Reads the options when the user opens the list, if this would take too long for every field of a form. */
  @property({ attribute: false }) load?: (() => Promise<Options>) | undefined;

  /** What the field says if there is nothing to choose. Without this only its list says so. */
  @property() none = '';

  protected override text(): string {
    return this.options.find(([value]) => value === this.value)?.[1] ?? (this.none && this.options.length === 0 ? `(${this.none})` : '');
  }

  protected override async choose(anchor: Element): Promise<string | number | undefined> {
    if (this.load) this.options = await this.load();
    const { label, value, options, clearable, none } = this;
    return open('selectPicker', { anchor, label, value, options, clearable, none });
  }
}

/** A list of values. It answers with the chosen one, or with '' when the user clears it. */
@screen('selectPicker')
export class SelectPicker extends Picker<SelectChoice, string | number> {
  protected override render(): TemplateResult {
    const { label, value, options, clearable, none } = this.params;
    return html`
      ${pickerHead(label, clearable && value !== '' && (() => this.close('')))}
      <div class="options" role="listbox" aria-label=${label}>
        ${options.map(([option, name]) => html`
          <button type="button" class="option" role="option" aria-selected=${option === value} @click=${() => this.close(option)}>
            <span>${name}</span>${option === value ? icon(checkmarkOutline) : nothing}
          </button>`)}
        ${options.length === 0 ? html`<p>(${none || text('mob.G_NoData')})</p>` : nothing}
      </div>`;
  }
}
