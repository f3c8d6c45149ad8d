// Which contracts the user wants to see.
import { text } from '#base/texts.ts';
import type { Options } from '#ui/fields/select-field.ts';

export interface ContractFilter {
  readonly tipo_vendita: string;
  readonly operazione: string;
  /** The beginning of the holder's name, of the document's code and of its number. */
  readonly intestatario: string;
  readonly cod_doc: string;
  readonly nr_doc_web: string;
  readonly stato: string;
}

export const allContracts: ContractFilter = { tipo_vendita: '', operazione: '', intestatario: '', cod_doc: '', nr_doc_web: '', stato: '' };

export const kinds = (): Options => [['C', text('mob.Cohv_Contratto')], ['M', text('mob.Cohv_Mandato')]];
export const states = (): Options => [['S', text('mob.Cohv_Inviato')], ['N', text('mob.Cohv_NonInviato')]];

/** The conditions of a filter, as the user sees them. */
export function conditionsFor({ tipo_vendita, operazione, intestatario, cod_doc, nr_doc_web, stato }: ContractFilter, operations: Options): string[] {
  const chosen = (options: Options, value: string): string => options.find(([code]) => code === value)?.[1] ?? value;
  const labelled = (label: string, typed: string): string => (typed.trim() ? `${label}: ${typed.trim()}` : '');
  return [
    chosen(kinds(), tipo_vendita), chosen(operations, operazione), labelled(text('mob.Cohv_Intestatario'), intestatario),
    labelled(text('mob.Cohv_Documento'), cod_doc), labelled(text('mob.Cohv_Numero'), nr_doc_web), chosen(states(), stato),
  ].filter(Boolean);
}
