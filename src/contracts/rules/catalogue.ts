// The catalogue of quotas, as the server publishes it.
import { big, rounded } from '#base/amount.ts';
import { asAmount, asCode, asFlag, asId, asNumber, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import type { NewRow } from '#database/insert.ts';

const paymentTerm = recordOf({
  /** The payment code, the number of the term, and the way of payment with its description. */
  cp: needed(asCode), pr: asNumber, ctp: asCode, dtp: asText,
  /** The kind of date on which it is due, its day of the month, the days until then, and the part of the total in percent. */
  tds: asAmount, gm: asNumber, ngs: asNumber, pis: asAmount,
  sas: asFlag, sab: asFlag, svi: asFlag, cca: asCode, cct: asCode,
});
export type PaymentTerm = Read<typeof paymentTerm>;

const terms = recordOf({
  /** "false", in the first element, if the catalogue contains changes only. */
  cchlv: asCode,
  paga_scad: listOf(paymentTerm),
  /** The weights by which the prices of buildings are multiplied. */
  pesi: listOf(recordOf({ cs: needed(asCode), pm: asAmount })),
  ir: asCode,
});

const quota = recordOf({
  /** The id of the suite. */
  ir: needed(asCode),
  /** The code of the company. It also stands for the elements after it. */
  cdd: asId,
  /** The suite's code and description: "H1.12.A;Suite 12 A". Only the first quota of a suite describes it. */
  ca: asText,
  /** The classes of the suite: value, description and class. */
  cs: listOf(recordOf({ c: asCode, d: asText, ct: needed(asCode) }), 'ct'),
  /** The number of beds, and the unit in which it is given. */
  ml: asAmount, ua: asId,
  /** The first and the last day of the period, in milliseconds: "1735689600000;1736294400000". */
  ip: asText,
  it: asNumber, sf: asNumber, pp: asNumber, di: asAmount, rn: asAmount, rr: asAmount, pi: asAmount, pa: asAmount, pr: asAmount, mi: asAmount, no: asText,
  suf: asId, dts: asNumber, ctpag: asFlag, cst: asId, ntl: asText, r: asNumber, m: asAmount, im: asAmount, ict: asAmount, impct: asAmount, impctn: asAmount, ann: asFlag,
});
/** A suite in one period. */
export type QuotaRecord = Read<typeof quota>;

/** An element of the catalogue has terms and weights, or else a quota. */
export interface Element extends Read<typeof terms> { readonly quota?: QuotaRecord | undefined }

const element: Reader<Element> = (sent, odd) => {
  const { ir, ...general } = terms(sent, odd) ?? {};
  // An element without id, terms and weights must be a quota whose id is missing. It is read as one, so that this is reported.
  const hasQuota = ir ? !general.pesi : Object.keys(general).length === 0;
  return hasQuota ? { ...general, quota: quota(sent, odd) } : general;
};

export const catalogue = recordOf({ conthv: listOf(element) });

/** Whether the catalogue contains everything. */
export const isFull = (elements: readonly Element[]): boolean => !['false', '0'].includes(elements.find(({ cchlv }) => cchlv)?.cchlv ?? '');

/** The row of a quota. In some columns 0 is a value, and in the others it stands for none. */
export function quotaRow(quota: QuotaRecord): NewRow<'per_hlv_holval'> {
  const [from, to] = (quota.ip ?? '').split(';');
  return {
    id_articolo: quota.ir, data_inizio_per: Number(from) || null, data_fine_per: Number(to) || null,
    intestatario: quota.it || null, soggetto_fatt: quota.sf || null, proprietario: quota.pp || null,
    disp_immob: quota.di || null, rivendita_normale: quota.rn || null, rivendita_rogitata: quota.rr || null,
    prezzo_immob: quota.pi || null, prezzo_alberghiero: quota.pa || null, prezzo_rivendita: quota.pr || null, millesimi: quota.mi || null,
    note: quota.no?.trimEnd(), // the place of each letter counts
    suffisso_doc: quota.suf, dt_stipula: quota.dts || null, sn_ctr_pagato: quota.ctpag, cod_stato: quota.cst, note_listino: quota.ntl, sn_ctr_ann: quota.ann ?? 'N',
    rogitato: quota.r, impon_pagato: quota.m, imponib_immob: quota.im, imponib_ctr: quota.ict, imp_ctr: quota.impct, imp_ctr_netto: quota.impctn,
  };
}

/** The beds of the suites. */
export function bedsOf(quotas: readonly QuotaRecord[]): NewRow<'art_conv_um'>[] {
  let cod_ditta: string | undefined;
  return quotas.flatMap(({ ir, cdd, ml, ua = '' }) => {
    cod_ditta = cdd ?? cod_ditta;
    return ml ? [{ id_articolo: ir, cod_ditta, um_da: '', um_a: ua, moltiplicatore: ml, divisore: rounded(big(0)) }] : [];
  });
}
