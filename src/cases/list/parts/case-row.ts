import { alertCircleOutline, peopleOutline, personOutline, storefrontOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { date2Language, shortMoment } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { icon } from '#ui/pieces.ts';
import type { CaseListRow } from '../../case.ts';
import '../../cases.css';
import { caseStates } from '../../parts/case-states.ts';
import { caseDate, casePlace, inCharge, isLate } from '../rules/row.ts';

/** What a row shows of a case. */
export type ShownCase = Pick<CaseListRow,
  'id_pratica_t' | 'numero' | 'titolo' | 'titolo_wf_r' | 'stato' | 'priorita' | 'dt_nome' | 'dt_scadenza' | 'dt_schedula' | 'cls1' | 'cls2' | 'riferimento' | 'matricola' |
  'indirizzo' | 'localita' | 'cap' | 'sigla_prov' | 'letta' | 'notifica' | 'id_utente_incaricato' | 'descr_utente_incaricato' | 'id_gruppo_lavoro' | 'descr_gruppo_lavoro' |
  'last_update' | 'modifiche'>;

interface CaseRow {
  open(): void;
  /** Whether the user also sees the cases of others. Then each row says who is in charge, if the company wants that. */
  readonly ofOthers: boolean;
  /** Why the case is in the list. */
  readonly remark?: string;
}

/** A case in a list. */
export function caseRow(one: ShownCase, { open, ofOthers, remark }: CaseRow): TemplateResult {
  const { id_pratica_t, numero, titolo_wf_r, titolo, riferimento, matricola, cls1, cls2, dt_nome, last_update } = one;
  const [dated, late] = [caseDate(one, setting('PRDTS')), isLate(one, setting('PRDTS'))];
  const charge = ofOthers && setting('PRDMC') === 'S' ? inCharge(one, Number(setting('id_utente'))) : '';
  const more = [remark, matricola && `${text('mob.Pra_SiglaSerialNumber')} : ${matricola}`, cls1, cls2, dt_nome].filter(Boolean).join(' · ');
  return html`
    <div class="row case">
      <button type="button" class="row-open" aria-label=${[titolo, numero].filter(Boolean).join(', ')} @click=${open}></button>
      <div>
        <p class="row-line case-code">${id_pratica_t < 0 ? nothing : numero} <b>${titolo_wf_r}</b></p>
        <p class="row-line case-when ${late ? 'late' : ''}">${late ? icon(alertCircleOutline) : nothing}${dated}</p>
      </div>
      <h3 class="row-title">${titolo}</h3>
      <p class="row-line case-who">${riferimento ? html`${icon(storefrontOutline, text('mob.Pra_Soggetto'))}${riferimento}` : nothing}</p>
      <p class="row-line case-where">${casePlace(one)}</p>
      <div>
        <p class="row-line case-more">${more}</p>
        <p class="row-line case-user">${charge ? html`${icon(one.id_gruppo_lavoro ? peopleOutline : personOutline)}${charge}` : nothing}</p>
      </div>
      <div>
        <span class="case-states">${caseStates(one)}</span>
        <p class="row-line case-age">${last_update ? html`<span>${date2Language(last_update)}</span><span>(${shortMoment(last_update)})</span>` : nothing}</p>
      </div>
    </div>`;
}
