import { alertCircleOutline, checkmarkDoneOutline, cloudDoneOutline, cloudUploadOutline, timeOutline } from 'ionicons/icons';
import type { TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { badge } from '#ui/pieces.ts';
import type { DocumentHeader } from '../header.ts';

type State = Pick<DocumentHeader, 'id_mrv' | 'modificato_sn' | 'stato' | 'err_trasf_mrv'>;

/** Whether the server has a document, and whether it is provisional: "Da inviare - Provvisorio". */
export function stateBadge({ id_mrv, modificato_sn, stato, err_trasf_mrv }: State): TemplateResult {
  const isChanged = id_mrv && modificato_sn === 'S';
  const kind = stato === 'P' ? ` - ${text('mob.Doc_Provvisorio')}` : stato === 'C' ? ` - ${text('mob.Doc_Confermato')}` : '';
  const words = text(id_mrv ? 'mob.Doc_inviato' : 'mob.Doc_Da_Inviare') + kind + (isChanged ? ` (${text('mob.Doc_Modificato')})` : '');
  if (err_trasf_mrv === 'R') return badge('bad', alertCircleOutline, words);
  if (stato === 'T') return badge('plain', checkmarkDoneOutline, text('mob.Doc_Trasferito'));
  return badge(stato === 'P' || isChanged ? 'wait' : 'good', isChanged ? cloudUploadOutline : id_mrv ? cloudDoneOutline : timeOutline, words);
}
