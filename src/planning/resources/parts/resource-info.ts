import { html, nothing, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { value } from '#ui/pieces.ts';
import type { OpenResource } from '../records.ts';
import { attributesFor, descriptionOf, kindName, shownValue } from '../rules/resource.ts';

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
        ${value(text('mob.Plan_DataInizio'), dt_ini_val && dateText(dt_ini_val))}
        ${value(text('mob.Plan_DataFine'), dt_fi_val && dateText(dt_fi_val))}
        ${hasPlace ? html`${value(text('mob.Ris_Latitudine'), latitudine)}${value(text('mob.Ris_Longitudine'), longitudine)}` : nothing}
      </dl>
      <dl class="values card">
        ${attributesFor(resource).map(({ id_attr_cfg, titolo }) => {
          const values = attributi?.[id_attr_cfg] ?? [];
          return value(titolo, values.length > 0 ? html`${values.map((one) => html`<div>${shownValue(one)}</div>`)}` : '');
        })}
      </dl>
    </div>`;
}
