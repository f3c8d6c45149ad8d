import { homeOutline, pauseCircleOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { badge, icon, type Content } from '#ui/pieces.ts';
import { isHuman, nameLines, noName } from '../rules/person-text.ts';
import type { SubjectData } from '../subject.ts';
import { changeIcon, managerIcon, personIcon } from './person-icons.ts';

/** The name of a person, with its kind, company and state. `end` is a button beside it. */
export function subjectHeading(subject: SubjectData, end: Content = nothing): TemplateResult {
  const { tipo, titolo, attivo_sn, manager_name, id_destinatario, rag_dest } = subject;
  const [name, second] = nameLines(subject);
  return html`
    <header class="subject">
      <span class="row-kind">${icon(...personIcon(subject))}</span>
      <h2>
        ${isHuman(subject) ? [name !== noName() && titolo, name].filter(Boolean).join(' ') : html`${name} ${changeIcon(subject)}`}
        ${second ? html`<small>${second}</small>` : nothing}
        ${manager_name ? html`<small>${managerIcon(subject)} ${manager_name}</small>` : nothing}
        ${id_destinatario && rag_dest ? html`<small>${icon(homeOutline)} ${rag_dest}</small>` : nothing}
        ${attivo_sn === 'N' && (tipo === 'S' || tipo === 'U') ? badge('bad', pauseCircleOutline, text('mob.CD_NonAttivo')) : nothing}
      </h2>
      ${end}
    </header>`;
}
