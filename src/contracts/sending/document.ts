// A contract as the back office gets it.
import type { Amount } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import type { Completion } from '../rules/completion.ts';
import { USUAL_PLACE, type ContractData } from '../rules/contract.ts';
import { valueOf } from '../rules/price/trade-in.ts';

/** A file, with its content in Base64. */
export interface SentFile { readonly name: string; readonly content: string }

interface Parameter { readonly codice: string; readonly valore_c?: unknown; readonly valore_d?: string; readonly valore_n?: Amount }

const positionCodes = { '': '', reale: '1', riferito: '2', nuovo: '3', diretto: '4' } as const;

/** 2026-12-24 */
const sentDay = (date: number): string => dateText(date).split('/').toReversed().join('-');

/** Cuts a text into pieces. The euro sign becomes "EU" first. */
const idC_getPartsString = (text: string, size: number): string[] => text.replaceAll('€', 'EU').match(new RegExp(`[^]{1,${size}}`, 'g')) ?? [];

const instalment = (prog: number, type: string | null, date: number, amount: Amount): Parameter[] => [
  { codice: 'dts_prog', valore_c: prog }, { codice: 'dts_cod_tipo_pag', valore_c: type }, { codice: 'dts_d_scadenza', valore_d: sentDay(date) },
  { codice: 'dts_imp_scadenza', valore_n: amount },
];

function parameters(contract: ContractData, notes: string, { position }: Completion, files: readonly SentFile[]): Parameter[] {
  const { righePag, righeVen, cod_agente, nr_doc_web, dt_ord, luogo } = contract;
  const today = Date.now();
  const plan = righePag ?? [];
  const traded = righeVen.map((row) => `${row.cod_art}${String(Number(valueOf(row)))}`).join('');
  return [
    ...idC_getPartsString(notes + traded, 40).map((part) => ({ codice: 'notet_T', valore_c: part })),
    ...(cod_agente ? [{ codice: 'codAgente', valore_c: cod_agente }, { codice: 'codTpAgente', valore_c: 'A' }] : []),
    { codice: 'suffisso', valore_c: nr_doc_web }, { codice: 'CLST:FATT', valore_c: 'TOT' }, { codice: 'CLST:ID-PR', valore_c: 'APP' },
    { codice: 'CLST:TCLIE', valore_c: positionCodes[position] }, { codice: 'data_stip', valore_d: sentDay(dt_ord!) }, { codice: 'luogo_stip', valore_c: luogo || USUAL_PLACE },
    ...plan.flatMap(({ cod_tp_pag, dscadmilli, iscad }, i) => instalment(i, cod_tp_pag, dscadmilli, iscad)),
    ...righeVen.flatMap((row, i) => instalment((plan.length || 1) + i, 'CTR', today, valueOf(row))),
    ...files.flatMap(({ name, content }) => [{ codice: 'ALLENOME', valore_c: name }, { codice: 'ALLEFILE', valore_c: content }]),
  ];
}

export function documentOf(contract: ContractData, { notes, completion, files }: { notes: string; completion: Completion; files: readonly SentFile[] }): object {
  const today = sentDay(Date.now());
  return {
    prm_testa: parameters(contract, notes, completion, files), cod_ditta: 'HV3', tp_salvataggio: 'W', sn_cancella_warning: 'N', cod_doc: contract.cod_doc,
    id_soggetto: contract.id_intest, cod_soggetto: null, cod_tp_sog: null,
    righi_doc: contract.righeAcq.map(({ id_articolo, cod_art, prezzo, p1 }) => ({
      tp_rigo: 'A', tp_movimento: 'N', sn_somma_totale: 'S', id_articolo, cod_articolo: cod_art, qta_rigo: 1, imp_unitario: prezzo, d_competenza: today,
      prm_sconti: [{ p_sconto: p1 }], d_consegna_ric: today, prm_righi: [{ codice: 'd_consegna_pro', valore_d: today }, { codice: 'd_consegna_conf', valore_d: today }],
    })),
    riferimenti_sog: { cod_tp_sog_fatt: null, id_soggetto_fat: contract.id_sogfat, cod_soggetto_fat: null },
    cod_pagamento: contract.cod_pag,
  };
}
