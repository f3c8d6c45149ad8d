import { html, type TemplateResult } from 'lit';
import { formatted, type Amount } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { amount, listRow, value, type Content } from '#ui/pieces.ts';
import { idContHlv_jsonAnagrafiche } from '../../download/people.ts';
import { listPrice, weightedPrice } from '../../rules/quota-price.ts';
import type { Quota } from '../quotas.ts';

const joined = (...parts: readonly (string | number | null | false | undefined)[]): string => parts.filter(Boolean).join(' - ');
const euros = (sum: Amount | null): string => `${formatted(sum ?? 0 as unknown as Amount)} €`;

/** What describes a quota: the suite above its title, and the lines below it. */
function describe({ cod_art, des_hotel, des_struttura, des_tipo_suite, posti_letto, data_inizio_per, data_fine_per, millesimi, note, prezzo_alberghiero, note_listino }: Quota) {
  const [, room, period] = (cod_art ?? '').split('.');
  return {
    code: `${text('mob.Cohv_NrCameraSigla')} ${joined(room, `${des_tipo_suite ?? ''} / ${Number(posti_letto)} ${text('mob.Cohv_PostiLettoSigla')}`)}`,
    title: joined(des_hotel, des_struttura),
    lines: [
      joined(period, data_inizio_per && shortDate(data_inizio_per), data_fine_per && shortDate(data_fine_per)),
      joined(millesimi && `${text('mob.Cohv_Millesimi')} ${formatted(millesimi, 3)}`, note, `${text('mob.Cohv_TariffaAlberghiera')} ${euros(prezzo_alberghiero)}`),
      note_listino ?? '',
    ],
  };
}

/** A quota with its price. */
export const quotaRow = (quota: Quota, open?: () => void): TemplateResult =>
  listRow({ ...describe(quota), end: amount(formatted(listPrice(quota) ?? 0 as unknown as Amount), '€'), ...(open && { open }) });

/** A quota of a customer, with its people and all its prices. */
export function ownedQuotaRow(quota: Quota): TemplateResult {
  const name = (id: number | null): string => idContHlv_jsonAnagrafiche().get(String(id)) ?? '';
  const prices: [string, Content][] = [
    [text('mob.Cohv_PrezzoAttuale'), euros(quota.prezzo_immob)], [text('mob.Cohv_PrezzoOriginale'), euros(quota.imp_ctr)],
    [text('mob.Cohv_PrezzoRivendita'), euros(quota.prezzo_rivendita)], [text('mob.Cohv_PrezzoQR'), euros(weightedPrice(quota))],
  ];
  const facts: [string, Content][] = [
    [text('mob.Cohv_StatoQuota'), quota.cod_stato ?? ''], [text('mob.Cohv_Proprietario'), name(quota.proprietario)], [text('mob.Cohv_Intestatario'), name(quota.intestatario)],
  ];
  return html`${listRow(describe(quota))}<dl class="values facts">${[...facts, ...prices].map(([label, content]) => value(label, content))}</dl>`;
}
