import { addOutline, createOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { dayFromServer, minutesOf, momentAt, noonOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { attempt } from '#ui/act.ts';
import { choose, idOrd_openConfirm, tell } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import { typeNumber } from '#ui/fields/numpad-field.ts';
import '#ui/fields/time-field.ts';
import { chip, iconButton } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { links, type Area, type Attribute, type AttributeValue, type TableId, type ValueSearch } from '../attribute.ts';
import { entered, toggled, without, type Entries } from '../rules/entries.ts';
import { attributeNumber } from '../rules/number.ts';
import { valueText } from '../rules/value-text.ts';

/** The values of one attribute as chips. The form reads `changed`, `getValue` and `getEliminati` when it saves. */
@customElement('attribute-field')
export class AttributeField extends View {
  @property({ attribute: false }) attributo!: Attribute;
  @property() area: Area = 'QUEST';
  /** The stored values. A new list replaces all entries. */
  @property({ attribute: false }) initValues: readonly AttributeValue[] = [];
  @property({ attribute: false }) canEdit = true;
  /** Finds table values that did not come with the definition. */
  @property({ attribute: false }) search?: ValueSearch;
  @property({ attribute: false }) onChange?: (field: AttributeField) => void;
  @state() private entries: Entries = { values: [], removed: [] };
  changed = false;

  get values(): readonly AttributeValue[] {
    return this.entries.values;
  }

  /** The values to be saved. */
  getValue(): object[] {
    const key = links[this.area];
    return this.entries.values.map(({ id_cfg_tab, codice, [key]: link }) => ({ id_cfg_tab: id_cfg_tab ?? null, valore: codice, ...(link && { [key]: link }) }));
  }

  /** The links of the stored values that the user has removed. */
  getEliminati(): TableId[] {
    return this.entries.removed.map(({ link }) => link);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    if (!changed.has('initValues')) return;
    this.entries = { values: this.initValues, removed: [] };
    this.changed = false;
  }

  protected override render(): TemplateResult {
    const { attributo, canEdit, entries: { values } } = this;
    const edited = this.many ? undefined : values[0];
    return html`
      <div class="field several">
        <div>
          <span class="label">${attributo.titolo}${attributo.obbligatorio ? '*' : ''}</span>
          ${values.length === 0 ? html`<div>${text('mob.G_NoValue')}</div>` : html`<div class="chips">${values.map((value) => this.chip(value))}</div>`}
        </div>
        ${canEdit
          ? iconButton(edited ? createOutline : addOutline, text(edited ? 'mob.Doc_Modifica' : 'mob.G_Add'), () => this.edit(edited), '')
          : nothing}
      </div>`;
  }

  private get many(): boolean {
    return this.attributo.tipo_relaz === 'N';
  }

  private chip(value: AttributeValue): TemplateResult {
    const shown = [value.des_padre, valueText(this.attributo.tipo_dato, value)].filter(Boolean).join(' / ');
    return this.canEdit ? chip(shown, () => this.edit(value), () => this.takeAway(value)) : chip(shown);
  }

  private change(entries: Entries): void {
    this.entries = entries;
    this.changed = true;
    this.onChange?.(this);
  }

  private async takeAway(value: AttributeValue): Promise<void> {
    const question = `${text('mob.G_ElimValoreAttr1')} "${valueText(this.attributo.tipo_dato, value)}" ${text('mob.G_ElimValoreAttr2')}`;
    if (await idOrd_openConfirm('', question)) this.change(without(this.entries, value, links[this.area]));
  }

  /** Lets the user change a value or enter a new one, depending on the kind of the attribute. */
  private readonly edit = (value?: AttributeValue): Promise<void> => attempt(async () => {
    if (this.attributo.tipo_dato === 'A') return this.chooseTableValues();
    const codice = await this.enter(value?.codice ?? null);
    if (codice !== undefined) this.change(entered(this.entries, { codice, descrizione: null }, value));
  });

  /** Returns the new code, or undefined if the user enters nothing else. */
  private async enter(codice: string | number | null): Promise<string | number | undefined> {
    const { attributo } = this;
    const [anchor, label, time] = [this, attributo.titolo, codice === null ? null : Number(codice)];
    switch (attributo.tipo_dato) {
      case 'C': case 'Q': case 'T':
        return (await open('campoAttributoEditPanel', { attributo, valore: String(codice ?? '') }))?.trim() || undefined;
      case 'N': case 'M': case 'I': {
        const typed = attributeNumber(await typeNumber({ anchor, label, value: codice ?? '' }) ?? '', attributo.tipo_dato, attributo.formato ?? undefined);
        return typed && typed !== codice ? typed : undefined;
      }
      case 'D': {
        const day = await open('datePicker', { anchor, label, value: time === null ? null : dayFromServer(time), max: new Date(2099, 11, 31).getTime() });
        return day ? noonOf(day) : undefined;
      }
      case 'H': {
        const minutes = await open('timePicker', { anchor, label, value: time === null ? null : minutesOf(time) });
        return typeof minutes === 'number' ? momentAt(Date.now(), minutes) : undefined;
      }
      case 'B':
        return choose(label, { S: text('mob.G_Yes'), N: text('mob.G_No') }, codice as 'S' | 'N');
      case 'G': case 'P': case 'E': case 'S': case 'L': case 'F': case 'R': case 'O': case 'U': case 'V':
        return undefined; // these can't be entered in the app
      default:
        await tell(text('mob.Attr_TipoAttributoSconosciuto'));
        return undefined;
    }
  }

  private async chooseTableValues(): Promise<void> {
    const { attributo: { titolo, cfg_tab, online }, search, many } = this;
    await open('RicercaAttributi', {
      titolo,
      multisel: many,
      selezionati: this.entries.values.map(({ id_cfg_tab }) => id_cfg_tab),
      values: online || !cfg_tab ? search! : cfg_tab,
      onRecordSelectChange: (row, chosen) => this.change(toggled(this.entries, row, chosen, many, links[this.area])),
    });
  }
}
