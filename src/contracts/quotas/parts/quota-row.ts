import type { TemplateResult } from 'lit';
import { big, formatted, rounded, type Amount } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import { amount, listRow } from '#ui/pieces.ts';
import { idContHlv_jsonAnagrafiche } from '../../download/people.ts';
import { listPrice, weightedPrice } from '../../rules/quota-price.ts';
import type { Quota } from '../quotas.ts';

const joined = (...parts: readonly (string | number | null | false | undefined)[]): string => parts.filter(Boolean).join(' - ');
const NONE = rounded(big(0));
const euros = (sum: Amount | null): string => `${formatted(sum ?? NONE)} €`;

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
  listRow({ ...describe(quota), end: amount(formatted(listPrice(quota) ?? NONE), '€'), ...(open && { open }) });

/** A quota of a customer, with its people and all its prices. */
export function ownedQuotaRow(quota: Quota): TemplateResult {
  const { proprietario, intestatario, cod_stato, prezzo_immob, imp_ctr, prezzo_rivendita } = quota;
  const { code, title, lines } = describe(quota);
  const labelled = (label: TextKey, content: string | null | undefined): string => (content ? `${text(label)}: ${content}` : '');
  const name = (id: number | null): string | undefined => idContHlv_jsonAnagrafiche().get(String(id));
  const price = (label: TextKey, sum: Amount | null): string => (big(sum).eq(0) ? '' : `${text(label)} ${euros(sum)}`);
  return listRow({
    code: joined(code, cod_stato), title, end: amount(formatted(prezzo_immob ?? NONE), '€'),
    lines: [
      ...lines, labelled('mob.Cohv_Proprietario', name(proprietario)), labelled('mob.Cohv_Intestatario', name(intestatario)),
      price('mob.Cohv_PrezzoOriginale', imp_ctr), price('mob.Cohv_PrezzoRivendita', prezzo_rivendita), price('mob.Cohv_PrezzoQR', weightedPrice(quota)),
    ],
  });
}
