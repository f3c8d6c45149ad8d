import { watch } from '@lit-labs/preact-signals';
import { html, nothing, type TemplateResult } from 'lit';
import { pictureFolder, pictureName } from '#articles/pictures/files.ts';
import { safeName } from '#base/safe-name.ts';
import { getIdDitta } from '#core/company/company.ts';
import { markup } from '#ui/markup.ts';
import { addressOf } from '#ui/picture-address.ts';
import { picture, value, type Content } from '#ui/pieces.ts';
import { inLines, type ShownValue } from '../rules/shown-values.ts';

/** The address of the picture of a value. */
export const pictureOf = ({ code, codice }: ShownValue) => addressOf(`${pictureFolder('clsa', getIdDitta())}/${pictureName(`A_${code}_${codice}`)}`);

/** The lines of an article's values in its details. Markup and icons need no title. */
export const classLines = (values: readonly ShownValue[], tapPicture: () => void): Content => html`${inLines(values).map((line) => {
  const contents = line.map((value) => content(value, tapPicture));
  const [{ title, markup, icon }] = line as [ShownValue];
  return markup || icon ? html`<div class="value">${contents}</div>` : value(title, html`<div class="choices">${contents}</div>`);
})}`;

function content(value: ShownValue, tapPicture: () => void): TemplateResult {
  if (value.isPicture) return html`<button type="button" aria-label=${value.text} @click=${tapPicture}>${picture(watch(pictureOf(value)), 'thumb')}</button>`;
  if (!value.markup && !value.icon) return html`<span>${value.text}</span>`;
  return html`
    <dd class="remark">
      ${value.markup ? markup(value.markup) : nothing}
      ${value.icon ? html`<img src=${watch(addressOf(`IconeMRV/custom/catalogo/${safeName(value.icon)}`))} alt="" />` : nothing}
    </dd>`;
}
