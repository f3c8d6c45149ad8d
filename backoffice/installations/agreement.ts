// The agreement with the customer of the first case.
import type { DocumentRecord } from '../../src/documents/storage/record.ts';
import type { Who } from '../call.ts';
import { caseIds, caseWith } from '../cases/demo.ts';
import { today } from '../days.ts';
import { seasons, vatId } from '../documents/configuration.ts';
import { changeDocument, documentWith } from '../documents/demo.ts';

const ID = 'E9001';

/** Labour, spare parts and travel with the prices that were agreed. */
const rows = [['1498', 'ORE', 2, 38], ['1001', 'PZ', 1, 25], ['1002', 'PZ', 10, 1], ['1500', 'KM', 30, 1]] as const;

/** Adds the agreement to the sales documents, unless it is there. */
export function agree(who: Who): void {
  if (documentWith(who, ID)) return;
  const { idSogg } = caseWith(who, caseIds(who)[0]!)!.fields;
  changeDocument(who, ID, { fields: {
    id_mrv: null, id_doc_erp: ID, id_ditta: who.company, id_sogg: idSogg ?? null, id_prosp: null, cod_doc: 'OC', nr_doc_web: 0, nr_doc_erp: 9001, dt_ord: today(),
    id_ese_stag: String(seasons(who.company)[0]!.ide), id_iva: vatId(who.company, '22'), stato: 'C', tot_imp: 141, tot_iva: 31,
    righe: rows.map(([id_articolo, cod_um, qta, unitario], i) =>
      ({ id_rigo_mrv: 9_001_000 + i, id_rigo_erp: 9_001_000 + i, id_articolo, cod_um, qta, unitario, id_iva: vatId(who.company, '22'), tipo_r: 'A', tp_movimento: 'N', tp_prezzo: 'P' })),
  } as unknown as DocumentRecord });
}
