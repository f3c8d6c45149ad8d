// The catalogue of quotas, as the server publishes it.
import { big, rounded } from '#base/amount.ts';
import type { NewRow } from '#database/insert.ts';
import type { Parameter } from '#database/sql.ts';
import type { PerHlvHolvalRow } from '../schema/rows.ts';

type Id = string | number;

/** An element of the catalogue: payment terms, with weights or else with a suite in one period. The first element of a suite describes the suite, too. */
export interface Element {
  /** False, in the first element, if the catalogue contains changes only. */
  readonly cchlv?: unknown;
  readonly paga_scad?: readonly Readonly<Record<string, Id | null>>[];
  readonly pesi?: readonly { readonly cs: string; readonly pm: Id }[];
  /** The id of the suite, the code of the company, and the suite's code and description: "H1.12.A;Suite 12 A". */
  readonly ir?: Id;
  readonly cdd?: string;
  readonly ca?: string;
  /** The classes of the suite: value, description and class. */
  readonly cs?: readonly { readonly c: string; readonly d: string; readonly ct: string }[];
  /** The number of beds, and the unit in which it is given. */
  readonly ml?: Id;
  readonly ua?: string;
  /** The first and the last day of the period, in milliseconds: "1735689600000;1736294400000". */
  readonly ip?: string;
  readonly [member: string]: unknown;
}

/** The columns of a quota with their members. */
const columns = {
  intestatario: 'it', soggetto_fatt: 'sf', proprietario: 'pp', disp_immob: 'di', rivendita_normale: 'rn', rivendita_rogitata: 'rr', prezzo_immob: 'pi',
  prezzo_alberghiero: 'pa', prezzo_rivendita: 'pr', millesimi: 'mi', note: 'no', suffisso_doc: 'suf', dt_stipula: 'dts', sn_ctr_pagato: 'ctpag',
  cod_stato: 'cst', note_listino: 'ntl', rogitato: 'r', impon_pagato: 'm', imponib_immob: 'im', imponib_ctr: 'ict', imp_ctr: 'impct', imp_ctr_netto: 'impctn',
} satisfies { readonly [Column in keyof PerHlvHolvalRow]?: string };
/** In these members 0 is a value. In the others it stands for none. */
const withZero = ['r', 'm', 'im', 'ict', 'impct', 'impctn'];

const members = Object.values(columns).map((member) => ({ member, none: withZero.includes(member) ? undefined : 0 }));

/** The columns that `quotaValues` has values for. */
export const quotaColumns = ['id_articolo', 'data_inizio_per', 'data_fine_per', 'sn_ctr_ann', ...Object.keys(columns)];

export function quotaValues(element: Element): Parameter[] {
  const [from, to] = (element.ip ?? '').split(';');
  const values = members.map(({ member, none }) => {
    const value = element[member] as Parameter | false | undefined;
    return value === none || value === '' || value === false ? null : value ?? null;
  });
  return [String(element.ir), Number(from) || null, Number(to) || null, (element.ann as string) || 'N', ...values];
}

/** Whether the catalogue contains everything. */
export const isFull = ([first]: readonly Element[]): boolean => Boolean(first?.cchlv ?? true);

/** The beds of the suites. The code of a company also stands for the elements after it. */
export function bedsOf(elements: readonly Element[]): NewRow<'art_conv_um'>[] {
  let cod_ditta: string | null = null;
  return elements.flatMap(({ ir, cdd, ml, ua = '' }) => {
    cod_ditta = cdd || cod_ditta;
    return Number(ml) ? [{ id_articolo: String(ir), cod_ditta, um_da: '', um_a: ua, moltiplicatore: rounded(big(ml!)), divisore: rounded(big(0)) }] : [];
  });
}
