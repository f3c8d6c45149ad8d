// What is printed on the annexes about trade-ins. There is one for each traded-in contract, or for each owner.
import { big, rounded, type Amount } from '#base/amount.ts';
import { isDeeded, type ContractData, type QuotaRow } from '../rules/contract.ts';
import { sum } from '../rules/price/money.ts';
import { groupsOf, valueOf } from '../rules/price/trade-in.ts';
import { day, money, numbered, optionsFor, placeOf, type Surroundings, type Texts } from './texts.ts';

/** The trade-ins of a contract, each with its value. */
export function tradeInsOf({ righeVen, rogitato_SN }: ContractData): { readonly rows: readonly QuotaRow[]; readonly value: Amount }[] {
  return groupsOf(righeVen, rogitato_SN === 'RN').map((rows) => ({ rows, value: rounded(sum(rows.map(valueOf))) }));
}

const joined = (values: readonly string[]): string => values.join(',');
const distinct = (values: readonly string[]): string => joined([...new Set(values)]);

/** The texts of an annex. */
export function tradeInTexts(contract: ContractData, rows: readonly QuotaRow[], surroundings: Surroundings): Texts {
  const { nr_doc_web, des_hotel, rogitato_SN, righeAcq } = contract;
  const { des_hotel: hotel, num_contr_perm, data_contr_perm, tot_contr_perm, risol_contr_perm, intestatario, proprietario } = rows[0]!;
  const bought = isDeeded(contract) ? righeAcq.map(placeOf) : [];
  const givenBack = rows.filter((row) => isDeeded(contract) || row.risol_contr_perm === 'P');
  const places = givenBack.map(placeOf);
  const name = (id: number | null | undefined): string => surroundings.people.get(String(id)) ?? '';
  const [option] = optionsFor(surroundings, rows.findLast((row) => row.proprietario)?.proprietario);
  const [newOption] = optionsFor(surroundings, righeAcq.find((row) => row.proprietario)?.proprietario);
  return {
    num_contr_secondo: nr_doc_web ?? '', data_primo: day(data_contr_perm), num_contr_primo: num_contr_perm ?? '', toto_perm: money(rounded(sum(rows.map(valueOf)))),
    descrizione_prodotto_primo: hotel ?? '', descrizione_prodotto_secondo: des_hotel ?? '', importo_totale_primo: money(tot_contr_perm),
    primo_intestatario: name(intestatario), primo_proprietario: name(proprietario), tot: big(rounded(sum(givenBack.map(valueOf)))).toString(),
    codice_periodo_secondo: joined(bought.map(({ period }) => period)), nr_suite_secondo: distinct(bought.map(({ suite }) => suite)),
    ...(rogitato_SN !== 'RN' ? { nr_suite_primo: distinct(places.map(({ suite }) => suite)), codice_periodo_primo: joined(places.map(({ period }) => period)) }
      : risol_contr_perm === 'P' ? numbered(places, ({ suite, period }) => ({ nr_suite_aup_aur: suite, codice_periodo_aup_aur: period })) : {}),
    Group1: option ?? '', // on the other documents this is the first consent
    ...(newOption && { secondo_vend: newOption }),
    risoluzione: risol_contr_perm === 'T' ? 'vero1' : 'vero2',
  };
}

/** The option of the main contract for the owner of the first traded-in quotas that have one. */
export function tradeInOption(contract: ContractData, surroundings: Surroundings): Texts {
  const owners = tradeInsOf(contract).map(({ rows }) => rows.findLast((row) => row.proprietario)?.proprietario);
  const [option] = owners.flatMap((owner) => optionsFor(surroundings, owner));
  return option ? { Group5: option } : {};
}
