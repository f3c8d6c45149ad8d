import type { Signal } from '@preact/signals-core';
import { searchOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { TableId } from '#core/attributes/attribute.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { find, open } from '#ui/stack.ts';
import { withCondition, type Conditions } from '../conditions.ts';
import type { ResourceConfig, ResourceFilterDef, ResourceKind } from '../records.ts';
import { FIRST_DAY, LAST_DAY } from '../rules/resource.ts';
import { idRis_ricercaAttributiRisorsa } from '../server.ts';

declare global {
  interface Elements { risorseFiltro: ResourceFilter }
}

interface Wanted { readonly config: ResourceConfig; readonly kind: ResourceKind; readonly conditions: Signal<Conditions> }
interface Days { readonly da: number | null; readonly a: number | null }

/** The conditions of a search for resources, which change at every entry. It answers with true when the user starts the search. */
@screen('risorseFiltro')
export class ResourceFilter extends Screen<Wanted, true> {
  override readonly panel = true;
  override readonly low = true;

  override get anchor(): Element | null {
    return document.getElementById('btnFiltroRisorse');
  }

  protected override render(): TemplateResult {
    const { config, kind } = this.params;
    return html`
      ${panelHead(text('mob.Ris_Filtro'))}
      <div class="panel-body"><div class="fields">${config.filtri?.[kind]?.map((condition) => this.field(condition))}</div></div>
      <footer class="panel-foot"><button type="button" class="btn main" @click=${() => this.close(true)}>${text('mob.Ris_Ricerca')}</button></footer>`;
  }

  private value<T>({ cod }: ResourceFilterDef): T | undefined {
    return this.params.conditions.value[cod]?.valore as T | undefined;
  }

  private set(condition: ResourceFilterDef, valore: unknown, shown = String(valore)): void {
    const { conditions } = this.params;
    const isGiven = valore !== null && valore !== '';
    conditions.value = withCondition(conditions.value, condition, isGiven ? { valore, des: condition.des, shown } : undefined);
  }

  private field(condition: ResourceFilterDef): TemplateResult {
    const { des, tipo_dato } = condition;
    switch (tipo_dato) {
      case 'N': case 'M': case 'I': return html`
        <numpad-field label=${des} .value=${this.value<number>(condition) ?? ''}
          @ionChange=${({ target }: Changed<NumpadField>) => this.set(condition, target.value && Number(target.value))}></numpad-field>`;
      case 'D': return this.days(condition);
      case 'B': return html`
        <select-field label=${des} clearable .value=${this.value<string>(condition) ?? ''} .options=${[['S', text('mob.G_Yes')], ['N', text('mob.G_No')]]}
          @ionChange=${({ target }: Changed<SelectField>) => this.set(condition, target.value, text(target.value === 'S' ? 'mob.G_Yes' : 'mob.G_No'))}></select-field>`;
      case 'A': return this.tableValue(condition);
      default: return html`
        <label class="field"><span class="label">${des}</span>
          <input autocorrect="off" spellcheck="false" .value=${this.value<string>(condition) ?? ''}
            @input=${({ target }: Changed<HTMLInputElement>) => this.set(condition, target.value.trim())} />
        </label>`;
    }
  }

  /** The first and the last day. Each limits the other one. */
  private days(condition: ResourceFilterDef): TemplateResult {
    const days = this.value<Days>(condition) ?? { da: null, a: null };
    const change = (changed: Partial<Days>): void => {
      const next = { ...days, ...changed };
      const [from, to] = [next.da, next.a].map((day) => (day === null ? '' : dateText(day)));
      this.set(condition, from || to ? next : null, `${from} - ${to}`);
    };
    const day = (member: keyof Days, label: TextKey, [min, max]: readonly [number, number]): TemplateResult => html`
      <date-field label="${condition.des} - ${text(label)}" clearable .value=${days[member]} .min=${min} .max=${max}
        @ionChange=${({ target }: Changed<DateField>) => change({ [member]: target.value })}></date-field>`;
    return html`${day('da', 'mob.Plan_Da', [FIRST_DAY, days.a ?? LAST_DAY])}${day('a', 'mob.Plan_A', [days.da ?? FIRST_DAY, LAST_DAY])}`;
  }

  /** A value of the table of an attribute. */
  private tableValue(condition: ResourceFilterDef): TemplateResult {
    const { config, kind, conditions } = this.params;
    const attribute = config.attributi?.[kind]?.find(({ id_attr_cfg }) => String(id_attr_cfg) === condition.cod);
    if (!attribute) return html``;
    const { online, cfg_tab, id_cfg_tab_def } = attribute;
    const pick = (): Promise<void> => open('RicercaAttributi', {
      titolo: condition.des, multisel: false, selezionati: [this.value<TableId>(condition)],
      values: online || !cfg_tab ? idRis_ricercaAttributiRisorsa(db, id_cfg_tab_def, config.company) : cfg_tab,
      onRecordSelectChange: ({ id_cfg_tab, des_padre, descrizione }, chosen) => {
        this.set(condition, chosen ? id_cfg_tab : null, [des_padre, descrizione].filter(Boolean).join(' / '));
        find('RicercaAttributi')!.close();
      },
    });
    return html`
      <button type="button" class="field" @click=${() => attempt(pick)}>
        <span class="label">${condition.des}</span><span class="chosen">${conditions.value[condition.cod]?.shown}${icon(searchOutline)}</span>
      </button>`;
  }
}
