import { alertCircleOutline, checkmarkDoneOutline, closeOutline, cloudDoneOutline, cloudUploadOutline, timeOutline } from 'ionicons/icons';
import type { TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { badge, type State } from '#ui/pieces.ts';

type Sendable = Pick<DocumentiRow, 'id_mrv' | 'modificato_sn'> & { readonly stato: string | null };

/** Whether a document has to be sent, and whether it is provisional. */
export function documentState({ id_mrv, modificato_sn, stato }: Sendable): TemplateResult {
  const isProvisional = stato === 'P';
  const [look, svg, sent]: [State, string, TextKey] = !id_mrv ? ['wait', timeOutline, 'mob.Doc_Da_Inviare']
    : modificato_sn === 'S' ? ['wait', cloudUploadOutline, 'mob.Doc_Modificato']
    : [isProvisional ? 'wait' : 'good', cloudDoneOutline, 'mob.Doc_inviato'];
  return badge(look, svg, isProvisional ? `${text(sent)} - ${text('mob.Doc_Provvisorio')}` : text(sent));
}

const deliveries: Readonly<Record<string, readonly [State, string, TextKey]>> = {
  E: ['good', checkmarkDoneOutline, 'mob.Doc_Evaso'],
  X: ['good', checkmarkDoneOutline, 'mob.Doc_Evaso'],
  P: ['wait', timeOutline, 'mob.Doc_EvasoInParte'],
  N: ['bad', alertCircleOutline, 'mob.Doc_DaEvadere'],
  A: ['plain', closeOutline, 'mob.Doc_Annullato'],
};

/** How much of a document of the ERP has been delivered. One without a number has not been processed yet. */
export function deliveryState({ nr_doc_erp, st_eva }: Pick<DocumentiRow, 'nr_doc_erp' | 'st_eva'>): TemplateResult | undefined {
  const [look, svg, label] = nr_doc_erp ? deliveries[st_eva ?? ''] ?? [] : ['wait', timeOutline, 'mob.Doc_Trasferito'] as const;
  return look && badge(look, svg!, text(label!));
}
