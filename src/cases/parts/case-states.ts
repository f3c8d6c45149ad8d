import { alertCircleOutline, checkmarkDoneOutline, chevronUpOutline, cloudUploadOutline, mailUnreadOutline, notificationsOutline, timeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { marksClosedCases } from '#core/company/modules.ts';
import { badge, icon, type Content } from '#ui/pieces.ts';
import type { CaseListRow } from '../case.ts';

/** Tells that a case is urgent. */
export const priorityBadge = (priority: string | null): Content => (priority === '4'
  ? badge('bad', alertCircleOutline, text('mob.Pra_PrioritaBloccante'))
  : priority === '3' ? badge('wait', chevronUpOutline, text('mob.Pra_PrioritaAlta')) : nothing);

export const unreadBadge = (): TemplateResult => html`<span class="badge new">${icon(mailUnreadOutline)}${text('mob.Pra_NovitaFiltro')}</span>`;

/** The states of a case in a list. */
export const caseStates = ({ priorita, letta, notifica, id_pratica_t, modifiche, stato }: Pick<CaseListRow, 'priorita' | 'letta' | 'notifica' | 'id_pratica_t' | 'modifiche' | 'stato'>): TemplateResult => html`
  ${priorityBadge(priorita)}
  ${letta === 0 ? unreadBadge() : nothing}
  ${notifica ? html`<span class="badge new">${icon(notificationsOutline)}${text('mob.Pra_NotificaFiltro')}</span>` : nothing}
  ${id_pratica_t < 0 ? badge('wait', timeOutline, text('mob.Doc_Da_Inviare')) : modifiche ? badge('wait', cloudUploadOutline, text('mob.Doc_Modificato')) : nothing}
  ${stato === 'C' && marksClosedCases() ? badge('plain', checkmarkDoneOutline, text('mob.Pra_Chiusa')) : nothing}`;
