import { addOutline, checkmarkDoneOutline, cloudDoneOutline, cloudUploadOutline, shieldCheckmarkOutline, timeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { shortDate } from '#base/dates.ts';
import { discountsText } from '#base/discounts.ts';
import { text } from '#base/texts.ts';
import type { Settings } from '#core/setting-codes.ts';
import { amount, badge, iconButton, listRow } from '#ui/pieces.ts';
import { isTablet } from '#ui/stack.ts';
import { isStored, type ListedWork, type StoredWork } from '../list.ts';
import { figure } from '../rules/figure.ts';
import { workName } from '../rules/name.ts';

interface Ways {
  /** The settings of the case's company. */
  readonly settings: Settings;
  open(): void;
  /** Takes a row over from the agreement. */
  take(): void;
}

/** A row of work in a list. One of the agreement that was not used yet is faded. */
export function workRow(row: ListedWork, { settings, open, take }: Ways): TemplateResult {
  const { cod_art, um, qta, imp_netto_rigo } = row;
  if (cod_art === null && !isStored(row)) return listRow({ title: workName(row), faded: true }); // without its article it can't be taken over
  const discounts = discountsText([row.p1, row.p2, row.p3, row.p4, row.p5, row.p6]);
  return listRow({
    code: [cod_art, ...(isStored(row) ? factsOf(row, settings) : [])].filter(Boolean).join(' · '),
    title: workName(row), faded: !isStored(row), open,
    end: html`
      ${isStored(row) ? html`<span class="row-states">${stateOf(row)}</span>` : nothing}
      <span class="row-figures">
        ${Number(settings.NRSCR) > 0 && discounts ? html`<span class="row-line">${discounts}</span>` : nothing}
        ${amount(figure(qta), um ?? '')}${amount(figure(imp_netto_rigo), '€')}
      </span>
      ${isStored(row) ? nothing : iconButton(addOutline, workName(row), take, '')}`,
  });
}

/** When it was done, by whom and, where there is room, from which depot. */
function factsOf({ data_operazione, nome_utente, cognome_utente, des_deposito }: StoredWork, { DPRIC }: Settings): string[] {
  const first = isTablet() || !nome_utente ? nome_utente : `${nome_utente.charAt(0)}.`;
  const user = [first, cognome_utente].filter(Boolean).join(' ');
  return [data_operazione ? shortDate(data_operazione) : '', user, isTablet() && DPRIC ? des_deposito ?? '' : ''].filter(Boolean);
}

const stateOf = (row: StoredWork): TemplateResult => html`
  ${row.sn_garanzia === 'S' ? badge('good', shieldCheckmarkOutline, text('mob.Pra_InGaranziaRicambio')) : nothing}${sent(row)}`;

function sent({ sn_doc_generato, id_pratica_art, sn_modificato }: StoredWork): TemplateResult {
  if (sn_doc_generato === 'S') return badge('plain', checkmarkDoneOutline, text('mob.Doc_Trasferito'));
  if (!id_pratica_art) return badge('wait', timeOutline, text('mob.Doc_Da_Inviare'));
  return sn_modificato === 'S' ? badge('wait', cloudUploadOutline, text('mob.Doc_Modificato')) : badge('good', cloudDoneOutline, text('mob.Doc_inviato'));
}
