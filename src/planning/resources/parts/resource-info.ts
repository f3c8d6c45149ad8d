import { html, nothing, type TemplateResult } from 'lit';
import { dateText, dayFromServer } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { Attribute, AttributeValue } from '#core/attributes/attribute.ts';
import { valueText } from '#core/attributes/rules/value-text.ts';
import { value } from '#ui/pieces.ts';
import type { OpenResource } from '../records.ts';
import { attributesFor, descriptionOf, kindName } from '../rules/resource.ts';

/** A value of an attribute. Only those of tables have codes that mean something beside their descriptions. */
const shownValue = ({ tipo_dato }: Attribute, one: AttributeValue): string =>
  [one.id_cfg_tab && one.descrizione && one.codice, valueText(tipo_dato, one)].filter(Boolean).join(' - ');

/** What is known of a resource. */
export function resourceInfo(resource: OpenResource): TemplateResult {
  const { config, tipo, codice, raggr, capacita_inf, tag, ute_inc, dt_ini_val, dt_fi_val, latitudine, longitudine, attributi } = resource;
  const hasPlace = latitudine && longitudine;
  return html`
    <div class="columns">
      <dl class="values card">
        ${value(text('mob.Ris_TipoRisorsa'), kindName(config, tipo))}
        ${value(text('mob.Ris_Codice'), codice)}
        ${value(text('mob.Ris_Descrizione'), descriptionOf(resource))}
        ${value(config.etichette?.raggruppamento || text('mob.Ris_Raggruppamento'), raggr)}
        ${value(text('mob.Ris_ConsentiEventiSovrapposti'), capacita_inf && text(capacita_inf === 'S' ? 'mob.G_Yes' : 'mob.G_No'))}
        ${value(text('mob.Ris_Tag'), tag)}
        ${value(text('mob.Ris_UtenteIncaricato'), ute_inc)}
        ${value(text('mob.Plan_DataInizio'), dt_ini_val && dateText(dayFromServer(dt_ini_val)))}
        ${value(text('mob.Plan_DataFine'), dt_fi_val && dateText(dayFromServer(dt_fi_val)))}
        ${hasPlace ? html`${value(text('mob.Ris_Latitudine'), latitudine)}${value(text('mob.Ris_Longitudine'), longitudine)}` : nothing}
      </dl>
      <dl class="values card">
        ${attributesFor(resource).map((attribute) => {
          const values = attributi?.[attribute.id_attr_cfg] ?? [];
          return value(attribute.titolo, values.length > 0 ? html`${values.map((one) => html`<div>${shownValue(attribute, one)}</div>`)}` : '');
        })}
      </dl>
    </div>`;
}
