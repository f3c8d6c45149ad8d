import type { TemplateResult } from 'lit';
import { big, formatted, rounded, type Amount } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import { amount, listRow, type Content } from '#ui/pieces.ts';
import { idContHlv_jsonAnagrafiche } from '../../download/people.ts';
import { isBought, type QuotaRow } from '../../rules/contract.ts';
import { listPrice, weightedPrice } from '../../rules/price/quota-price.ts';
import type { Quota } from '../quotas.ts';

const joined = (...parts: readonly (string | number | null | false | undefined)[]): string => parts.filter(Boolean).join(' - ');
const NONE = rounded(big(0));
const euros = (sum: Amount | null): string => `${formatted(sum ?? NONE)} €`;

/** A quota of the catalogue or of a contract. */
type Described = { readonly [Field in Exclude<keyof Quota, 'id_articolo'>]?: Quota[Field] };

/** What describes a quota: the suite above its title, and the lines below it. */
function describe(quota: Described) {
  const { cod_art, des_hotel, des_struttura, des_tipo_suite, posti_letto, data_inizio_per, data_fine_per, millesimi, note, prezzo_alberghiero, note_listino } = quota;
  const [, room, period] = (cod_art ?? '').split('.');
  return {
    code: `${text('mob.Cohv_NrCameraSigla')} ${joined(room, [des_tipo_suite, posti_letto && `${Number(posti_letto)} ${text('mob.Cohv_PostiLettoSigla')}`].filter(Boolean).join(' / '))}`,
    title: joined(des_hotel, des_struttura),
    lines: [
      joined(period, data_inizio_per && shortDate(data_inizio_per), data_fine_per && shortDate(data_fine_per)),
      joined(millesimi && `${text('mob.Cohv_Millesimi')} ${formatted(millesimi, 3)}`, note, `${text('mob.Cohv_TariffaAlberghiera')} ${euros(prezzo_alberghiero ?? null)}`),
      note_listino ?? '',
    ],
  };
}

const labelled = (label: TextKey, content: string | null | undefined): string => (content ? `${text(label)}: ${content}` : '');

/** The names of the owner and of the holder. */
const people = ({ proprietario, intestatario }: Described): string[] => {
  const name = (id: number | null | undefined): string | undefined => idContHlv_jsonAnagrafiche().get(String(id));
  return [labelled('mob.Cohv_Proprietario', name(proprietario)), labelled('mob.Cohv_Intestatario', name(intestatario))];
};

/** A quota with its price. */
export const quotaRow = (quota: Quota, open?: () => void): TemplateResult =>
  listRow({ ...describe(quota), end: amount(formatted(listPrice(quota) ?? NONE), '€'), ...(open && { open }) });

/** A quota that can be traded in or sold again, with its people. */
export function tradedQuotaRow(quota: Quota, open: () => void): TemplateResult {
  const { code, title, lines } = describe(quota);
  return listRow({ code, title, lines: [...lines, ...people(quota)], open });
}

/** A quota in a contract, with its price or what else stands at its end. */
export function contractQuotaRow(row: QuotaRow, end: Content): TemplateResult {
  const { code, title, lines } = describe(row);
  return listRow({ code, title, lines: [...lines, ...(isBought(row) ? [] : people(row))], end });
}

/** A quota of a customer, with its people and all its prices. */
export function ownedQuotaRow(quota: Quota): TemplateResult {
  const { cod_stato, prezzo_immob, imp_ctr, prezzo_rivendita } = quota;
  const { code, title, lines } = describe(quota);
  const price = (label: TextKey, sum: Amount | null): string => (big(sum).eq(0) ? '' : `${text(label)} ${euros(sum)}`);
  return listRow({
    code: joined(code, cod_stato), title, end: amount(formatted(prezzo_immob ?? NONE), '€'),
    lines: [
      ...lines, ...people(quota),
      price('mob.Cohv_PrezzoOriginale', imp_ctr), price('mob.Cohv_PrezzoRivendita', prezzo_rivendita), price('mob.Cohv_PrezzoQR', weightedPrice(quota)),
    ],
  });
}
