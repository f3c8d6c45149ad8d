import { callOutline, mailOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { mailLink, phoneLink } from '#device/links.ts';
import { icon, value, type Content } from '#ui/pieces.ts';
import { codeLine, placeLine } from '../../rules/person-text.ts';
import type { SubjectData } from '../../subject.ts';

/** The codes, address, phone numbers and mail addresses of a person. */
export function identity(subject: SubjectData): TemplateResult {
  const { tipo, indirizzo, tel, email, listaEmail = [] } = subject;
  const address = tipo === 'C' ? [] : [indirizzo ?? '', placeLine(subject)].filter(Boolean);
  return html`
    <dl class="values card">
      ${value(text('mob.CD_CodDest'), subject.id_destinatario && subject.cod_dest)}
      ${value(text('mob.CD_CodSog'), tipo === 'S' ? codeLine(subject) : '')}
      ${value(text('mob.CD_Addr'), address.length > 0 ? lines(address) : '')}
      ${value(text('mob.CD_CAP'), subject.cap)}
      ${value(text('mob.CD_Carica'), subject.carica)}
      ${value(text('mob.CD_Mansione'), subject.mansione)}
      ${value(text('mob.CD_PIva'), subject.piva)}
      ${value(text('mob.Rub_Cod_Fiscale'), subject.cod_fisc)}
      ${value(text('mob.CD_Tel'), tel && html`<a href=${phoneLink(tel)}>${icon(callOutline)}${tel}</a>`)}
      ${value(text('mob.CD_Fax'), subject.fax)}
      ${value(text('mob.CD_Cell'), subject.cell)}
      ${value(text('mob.CD_Email'), tipo !== 'S' && email ? mail(email) : '')}
      ${value(text('mob.Rub_IBAN'), subject.iban)}
      ${value(text('mob.Rub_NomeBanca'), subject.dban)}
      ${value(text('mob.Rub_Note'), tipo === 'P' ? subject.note : '')}
    </dl>
    ${listaEmail.length === 0 ? nothing : html`
      <h3 class="section">${text('mob.CD_Email')}</h3>
      <dl class="values card">
        ${listaEmail.map(({ des_tipo_indirizzo, email, nota }) => value(des_tipo_indirizzo ?? '', email && mail(email, nota)))}
      </dl>`}`;
}

const mail = (address: string, note?: string | null): TemplateResult =>
  html`<a href=${mailLink(address)}>${icon(mailOutline)}${address}</a>${note ? ` (${note})` : ''}`;

/** Puts texts below each other. */
export const lines = (all: readonly Content[]): TemplateResult => html`${all.map((line, i) => html`${i > 0 ? html`<br />` : nothing}${line}`)}`;
