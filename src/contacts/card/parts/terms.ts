import { html, nothing, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { value } from '#ui/pieces.ts';
import type { InfoComm } from '../../subject.ts';
import { agents, classes, documentDiscounts, payment, priceLists, rowDiscounts, vat } from '../rules/terms.ts';
import { lines } from './identity.ts';

/** The terms and classes of a customer or prospect. */
export function terms(info: InfoComm): TemplateResult {
  const line = (label: TextKey, all: readonly string[]) => value(text(label), all.length > 0 ? lines(all) : '');
  const coded = (label: TextKey, ...parts: readonly (string | null | undefined)[]) => value(text(label), parts.filter(Boolean).join(' '));
  const classified = classes(info);
  return html`
    <dl class="values card">
      ${line('mob.CD_Pagam', payment(info))}
      ${line('mob.CD_ScoTes', documentDiscounts(info))}
      ${line('mob.CD_ScoRig', rowDiscounts(info))}
      ${line('mob.CD_CodIva', vat(info))}
      ${coded('mob.CD_Sped', info.cds, info.dds)}
      ${coded('mob.CD_Porto', info.cdpo, info.ddpo)}
      ${coded('mob.CD_Vet', info.cdv, info.ddv)}
      ${coded('mob.CD_Div', info.coddiv)}
      ${coded('mob.CD_Dep', info.cdep, info.ddep)}
      ${line('mob.CD_AgenteRif', agents(info))}
      ${line('mob.CD_Lis', priceLists(info))}
    </dl>
    ${classified.length === 0 ? nothing : html`
      <h3 class="section">${text('mob.CD_Classif')}</h3>
      <dl class="values card">${classified.map(({ name, values }) => value(name, values))}</dl>`}`;
}
