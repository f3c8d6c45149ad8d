import { alertCircleOutline, createOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { countryOf, entryOf } from '#contacts/prospects/rules/entry.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { icon, iconButton, value, type Content } from '#ui/pieces.ts';
import type { Setup } from '../../rules/setup.ts';

/** What the address book knows about a party. Data that the documents need are shown as missing. */
export function partyCard(person: VsgAnasogRow, { countries, provinces, hasProvince }: Setup, edit: () => void): TemplateResult {
  const { rag_soc_ric, indirizzo, localita, cap, piva, cod_fisc, email, email2, tel, tel2, cell, iban, dban } = person;
  const missing = html`<span class="late">${icon(alertCircleOutline)} ${text('mob.Pra_Mancante')}</span>`;
  const needed = (label: TextKey, content: string | null | undefined): Content => value(`${text(label)} *`, content || missing);
  const country = countryOf(person);
  const province = provinces.find(({ sigla }) => sigla === entryOf(person).provincia)?.des ?? person.provincia;
  const both = (...values: readonly (string | null)[]): string => values.filter(Boolean).join(', ');
  return html`
    <h3 class="section">
      <strong>${rag_soc_ric}</strong>
      ${iconButton(createOutline, text('mob.Cohv_Modifica'), edit, '')}
    </h3>
    <dl class="values card" id="idEditContrDatiIntestTable">
      ${needed('mob.CD_Addr', indirizzo)}${needed('mob.CD_Localita', localita)}${needed('mob.Cohv_CAP', cap)}
      ${hasProvince(country) ? needed('mob.CD_Prov', province) : value(text('mob.CD_Prov'), province)}
      ${value(text('mob.Rub_naz'), countries.find(({ iso }) => iso === country)?.des ?? country)}
      ${needed('mob.Rub_Cod_Fiscale', cod_fisc)}${value(text('mob.CD_PIva'), piva)}
      ${needed('mob.CD_Email', both(email, email2))}${needed('mob.CD_Tel', both(tel, tel2))}
      ${value(text(person.tipo === 'S' ? 'mob.CD_Fax' : 'mob.CD_Cell'), cell)}
      ${value(text('mob.Rub_IBAN'), iban)}${person.tipo === 'P' ? nothing : value(text('mob.Rub_NomeBanca'), dban)}
    </dl>`;
}
