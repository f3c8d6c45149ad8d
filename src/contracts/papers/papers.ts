// Which documents a contract needs, and what is printed on each.
import { rounded } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { hasDebits, isTransfer } from '../rules/bank.ts';
import { isMandate, type ContractData } from '../rules/contract.ts';
import { pactOf } from '../rules/pact.ts';
import { sum } from '../rules/price/money.ts';
import { getsPromotion } from '../rules/promotion.ts';
import { boughtTexts, contractTexts, holderTexts, money, numbered, payerTexts, planTexts, resoldTexts, totalTexts, type Surroundings, type Texts } from './texts.ts';
import { tradeInOption, tradeInsOf, tradeInTexts } from './trade-in-texts.ts';

export interface Paper {
  /** The code of the form. */
  readonly code: string;
  /** Counts the documents that are made with the same form. */
  readonly count?: number;
  readonly texts: Texts;
}

/** The documents of a contract, in the order in which they are made. */
export function papersOf(given: ContractData, surroundings: Surroundings): Paper[] {
  const contract = { ...given, patto_riacq: pactOf(given) };
  const { tot_imp, righePag, risc_bonifico, patto_riacq, taa_con_rid } = contract;
  const tradeIns = tradeInsOf(contract);
  const total = rounded(sum([...(isMandate(contract) ? [] : [tot_imp]), ...tradeIns.map(({ value }) => value)]));
  const texts: Texts = {
    ...planTexts(contract), ...boughtTexts(contract, surroundings), ...(isMandate(contract) && resoldTexts(contract)),
    ...numbered(tradeIns, ({ value }) => ({ imp_allegato_: money(value) })), ...tradeInOption(contract, surroundings), ...totalTexts(total),
    ...payerTexts(contract, surroundings), ...holderTexts(contract, surroundings), ...contractTexts(contract, surroundings),
  };
  const transfers = (righePag ?? []).filter((row) => risc_bonifico === 'S' && isTransfer(row) && Number(row.iscad) > 0);
  const once = (code: string | null | undefined, isNeeded = true): Paper[] => (code && isNeeded ? [{ code, texts }] : []);
  const each = (code: string | null | undefined, own: readonly Texts[]): Paper[] =>
    (code ? own.map((more, i) => ({ code, count: i + 1, texts: { ...texts, ...more } })) : []);
  return [
    { code: contract.cod_contratto ?? '', texts }, ...once(contract.cod_doc_inf), // without its form there is no contract
    ...each(contract.cod_all_perm, tradeIns.map(({ rows }) => ({ ...tradeInTexts(contract, rows, surroundings), importo_totale_secondo: money(total) }))),
    ...once(contract.cod_patto_riacq, patto_riacq !== 'N'), ...once(contract.cod_doc_privacy),
    ...each(contract.cod_ord_bon, transfers.map(({ iscad, dscadmilli }) => ({ imp_rata: money(iscad), data_rata: shortDate(dscadmilli) }))),
    ...once(contract.cod_sepa_alb, taa_con_rid === 'S'),
    ...once(contract.cod_sepa_immob, hasDebits(contract)),
    ...once(contract.prom_commer, getsPromotion(contract)),
  ];
}
