// The types of documents that can be made from the work on a case.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { typesOf, type DocumentType } from '#documents/configuration.ts';
import { idO_getCodDocAbilitati } from '#documents/rules/types.ts';
import { onlyOrChosen } from '#ui/dialogs.ts';
import type { WorkPlace } from '../work/place.ts';
import { documentCodes } from './rules/document-codes.ts';

/** A type of documents, and what the user reads of it. */
export interface ChosenType { readonly type: DocumentType; readonly title: string }

/** Lets the user choose a type for the customer of a case. The only one is taken without a question, and is known by its numbering. */
export async function selezionaCodiceDocumento({ head, party, settings }: WorkPlace): Promise<ChosenType | undefined> {
  const allowed = documentCodes(settings);
  if (allowed.length === 0) throw new Failure(text('mob.Imp_NoCodDoc'));
  const { tipo, tp_sog, cod_tp_sog } = party.subject;
  const subject = { tipo: tipo === 'P' ? 'P' : 'S', tp_sog, cod_tp_sog } as const;
  const types = idO_getCodDocAbilitati(await typesOf(head.id_ditta!), subject, { order: settings.ORDDO ?? '', allowed });
  if (types.length === 0) throw new Failure(text('mob.Doc_NessunCodDocAbilitato'));
  const titleOf = ({ cod, cod_num, des }: DocumentType): string => `${types.length === 1 && cod_num ? cod_num : cod} - ${des}`;
  const type = await onlyOrChosen(text('mob.Doc_CodDoc'), types, titleOf);
  return type && { type, title: titleOf(type) };
}
