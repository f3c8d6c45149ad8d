// Where work is reported.
import type { CaseListRow } from '#cases/case.ts';
import { idExt_caricaInfoComSogPerId, type Party } from '#contacts/subject.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import type { Installation, InstallationNode } from '../tree/node.ts';
import { textsFor, type InstallationTexts } from '../tree/rules/texts.ts';
import { idImp_getAccordi } from './agreement.ts';

/** A case, and a part of its installation or the case as a whole. */
export interface WorkPlace {
  readonly head: CaseListRow;
  /** The customer or prospect of the case, whose terms count. */
  readonly party: Party;
  /** The settings of the case's company. */
  readonly settings: Settings;
  /** The id that the part has in this case. */
  readonly node: number | null;
  readonly texts: InstallationTexts;
  /** The document with what was agreed with the customer. */
  readonly agreement: DocumentiRow | undefined;
}

interface Wanted extends Pick<WorkPlace, 'head' | 'settings'> { readonly installation: Installation; readonly node?: InstallationNode | undefined }

/** Describes a part of an installation or, without one, the case as a whole. */
export async function placeFor(db: Sql, { head, settings, installation, node }: Wanted): Promise<WorkPlace> {
  const { id_soggetto, id_prospect, id_ditta } = head;
  const party = await (id_soggetto ? idExt_caricaInfoComSogPerId(db, id_soggetto, 'S', id_ditta!) : idExt_caricaInfoComSogPerId(db, id_prospect ?? '', 'P', id_ditta!));
  return { head, party, settings, node: node?.id_pra_imp_r ?? null, texts: textsFor(installation, node), agreement: await idImp_getAccordi(db, head) };
}
