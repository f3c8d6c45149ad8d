// What is printed on every document of a contract, by the names that its forms use. Names like "Group1" are groups of radio buttons, which take an option.
import { big, formatted, rounded, type Amount } from '#base/amount.ts';
import { dateText, shortDate } from '#base/dates.ts';
import { Number2Words } from '#base/number-words.ts';
import { text } from '#base/texts.ts';
import type { Person } from '#contacts/person.ts';
import { countryOf } from '#contacts/prospects/rules/entry.ts';
import { nameLines } from '#contacts/rules/person-text.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { wayOf } from '../rules/bank.ts';
import { isMandate, type ContractData, type QuotaRow } from '../rules/contract.ts';
import { idContHlv_optionsTpPag } from '../rules/payment-types.ts';
import { discounted, sum } from '../rules/price/money.ts';

export type Texts = Readonly<Record<string, string>>;

/** What the documents need besides the contract. */
export interface Surroundings {
  /** The names of the countries by their codes. */
  readonly countries: ReadonlyMap<string, string>;
  /** The names of owners and holders by their ids. */
  readonly people: ReadonlyMap<string, string>;
  /** The options that the forms have for quotas of certain owners: "1:104_2:105". */
  readonly ownerOptions: string;
  /** The references of the direct debits for the property and for the hotel's fee. */
  readonly SDD?: string | undefined;
  readonly SDD_alb?: string | undefined;
  readonly today: number;
}

export const money = (amount: Amount | null | undefined): string => formatted(amount ?? rounded(big(0)));
export const day = (date: number | null | undefined): string => (date ? dateText(date) : '');

/** A province without the code of its country. */
const province = (code: string | null | undefined): string => (code?.length === 4 ? code.slice(2) : code ?? '');

/** The name of a party's country, or its code if the country is not known. */
const country = (party: Partial<VsgAnasogRow>, countries: Surroundings['countries']): string => countries.get(countryOf(party)) ?? countryOf(party);

/** A code as the boxes of a form take it. The user may have typed it in groups, and the office may have padded it. */
const inBoxes = (code: string | null | undefined): string => (code ?? '').replace(/\s/g, '');

/** The texts of several rows, with the number of the row after each name. */
export const numbered = <T>(rows: readonly T[], textsOf: (row: T) => Texts): Texts =>
  Object.assign({}, ...rows.map((row, i) => Object.fromEntries(Object.entries(textsOf(row)).map(([name, value]) => [`${name}${i + 1}`, value])))) as Texts;

/** The suite and the period of a quota. */
export function placeOf({ cod_art }: QuotaRow): { readonly suite: string; readonly period: string } {
  const [, suite = '', period = ''] = (cod_art ?? '').split('.');
  return { suite, period };
}

const quotaTexts = (row: QuotaRow): Texts => ({
  millesimi: formatted(row.millesimi ?? rounded(big(0)), 3), posti_letto: row.posti_letto ? big(row.posti_letto).toString() : '',
  nr_suite: placeOf(row).suite, codice_periodo: placeOf(row).period,
});

/** The options for an owner. */
export const optionsFor = ({ ownerOptions }: Surroundings, owner: number | null | undefined): string[] =>
  ownerOptions.split('_').map((entry) => entry.split(':')).filter(([, id]) => id && id === String(owner)).map(([option]) => `vero${option}`);

/** The texts about the contract as a whole. */
export function contractTexts(contract: ContractData, { SDD, SDD_alb, today }: Surroundings): Texts {
  const { des_hotel, des_hotel_perm, nr_doc_web, luogo, tot_imp, patto_riacq, informativa1, informativa2, informativa3 } = contract;
  return {
    num_contr: nr_doc_web ?? '', luogo_stipula: luogo ?? '', data_stipula: dateText(today), imp_tot_paga: money(tot_imp), tot1: money(tot_imp),
    descrizione_prodotto: (isMandate(contract) ? des_hotel_perm : des_hotel) ?? '',
    Group7: patto_riacq === 'T' ? 'vero1' : 'vero2',
    Group1: informativa1 === 'S' ? 'vero1' : 'falso1', Group2: informativa2 === 'S' ? 'vero2' : 'falso2', Group3: informativa3 === 'S' ? 'vero3' : 'falso3',
    rif_mandato: SDD ?? '', rif_mandato_alb: SDD_alb ?? '',
  };
}

/** The texts about the holder. What the contract doesn't know is in the identity document. */
export function holderTexts(contract: ContractData, { countries }: Surroundings): Texts {
  const holder: Partial<VsgAnasogRow> = contract.dati_intest ?? {};
  const { rag_soc_ric, cod_fisc, indirizzo, localita, cap, provincia, email, email2, tel, tel2 } = holder;
  const attached = (known: string | null | undefined): string => known || text('mob.Cohv_VediDocAllegato');
  return {
    int_nome_cognome: rag_soc_ric ?? '', int_cod_fis: inBoxes(cod_fisc), int_indirizzo_domi: indirizzo ?? '', int_localita_domi: localita ?? '', int_cap_domi: cap ?? '',
    int_prov_domi: province(provincia), int_nazionalita: country(holder, countries),
    int_indirizzo: contract.indir_resid_intest ?? '', int_localita: contract.localit_resid_intest ?? '', int_cap: contract.CAP_resid_intest ?? '',
    indt_cap: contract.CAP_resid_intest ?? '', int_prov: province(contract.prov_resid_intest),
    int_email1: email?.trim() ?? '', int_email2: email2?.trim() ?? '', int_telefono: tel || tel2 || '',
    int_dt_nascita: attached(day(contract.dt_nasc_intest)), int_luogo_nascita: attached(contract.luogo_nasc_intest),
    int_prov_nascita: attached(province(contract.prov_nasc_intest)), int_professione: attached(contract.profes_intest),
    int_tipo_doc: attached(contract.tipo_doc_id_intest), int_nr_doc: attached(contract.num_doc_id_intest), int_rilasciato_da: attached(contract.rilasc_doc_id_intest),
    int_data_rilascio: attached(day(contract.dt_ril_doc_id_intest)),
  };
}

/** The texts about the one who gets the invoices, and about the account that is paid from. */
export function payerTexts({ dati_sogfat, iban, dban, swift, agenzia, indir_banca }: ContractData, { countries }: Surroundings): Texts {
  const payer: Partial<VsgAnasogRow> = dati_sogfat ?? {};
  const { cod_fisc, indirizzo, cap, localita, provincia } = payer;
  const name = dati_sogfat ? nameLines(dati_sogfat as Person).join(' ').trim() : ''; // that of a company can have two parts
  return {
    fat_nome_cognome: name, fat_cod_fisc: inBoxes(cod_fisc), fat_indirizzo: indirizzo ?? '', fat_cap: cap ?? '', fat_loc: localita ?? '',
    fat_prov: province(provincia), fat_nazionalita: country(payer, countries),
    fat_iban: inBoxes(iban), fat_banca: dban ?? '', fat_swift: inBoxes(swift),
    bon_sottoscritto: name, bon_agenzia: agenzia ?? '', bon_indirizzo_banca: indir_banca ?? '',
  };
}

const DAY = 86_400_000;

/** The texts about the quotas that are bought, and about the pact to buy them back. */
export function boughtTexts(contract: ContractData, surroundings: Surroundings): Texts {
  const { righeAcq, patto_riacq, p_sco1, p_sco2 } = contract;
  const inPact = righeAcq.filter((row) => patto_riacq === 'T' || (patto_riacq === 'P' && row.patto_riacq === 'S'));
  const [option] = optionsFor(surroundings, righeAcq.find(({ proprietario }) => proprietario)?.proprietario);
  return {
    ...numbered(righeAcq, (row) => {
      const { data_inizio_per: from, data_fine_per: to, prezzo_alberghiero: fee = null } = row;
      return {
        ...quotaTexts(row), descrizione_prodotto: row.des_hotel ?? '', anno_consegna: String(row.anno_prima_consegna ?? ''),
        durata_periodo: String(Math.round((to! - from!) / DAY)),
        importo_TAA: big(fee).eq(0) ? '' : money(fee), anno_TAA: String(new Date(surroundings.today).getFullYear()),
      };
    }),
    ...(patto_riacq === 'P' && numbered(inPact, (row) => ({ nr_suite_pr: placeOf(row).suite, codice_periodo_pr: placeOf(row).period }))),
    tot2: money(rounded(sum(inPact.map((row) => discounted(row.imponib_immob, p_sco2, row.p1, p_sco1))))),
    ...(option && { Group6: option }),
  };
}

/** The texts about the instalments. */
export const planTexts = ({ righePag }: ContractData): Texts => numbered(righePag ?? [], (row) => ({
  imp_rata_: money(row.iscad), data_rata_: shortDate(row.dscadmilli), tipo_pag_: idContHlv_optionsTpPag.find(([code]) => code === wayOf(row))?.[1] ?? '',
}));

/** The texts about the quotas that a mandate sells again. */
export function resoldTexts({ righeVen }: ContractData): Texts {
  const [first] = righeVen;
  return {
    ...numbered(righeVen, (row) => ({ ...quotaTexts(row), prezzi_camera: money(row.prezzo), des_tipo_suite: row.des_tipo_suite ?? '' })),
    ...(first && {
      nr_suite: placeOf(first).suite, codice_periodo: placeOf(first).period, data_contr: day(first.data_contr_perm), num_contr_primo: first.num_contr_perm ?? '',
    }),
  };
}

/** The total with everything that is traded in, in figures and in words. */
export const totalTexts = (total: Amount): Texts => ({ importo_totale: money(total), importo_totale_letter: Number2Words.convert(big(total).toFixed(2)) });
