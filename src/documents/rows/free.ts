import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import type { DocumentHeader } from '../header.ts';

/** Whether a row without a price may be saved. Some companies allow it, some refuse it, and the others let the user decide. */
export async function mayBeFree({ ACPZ0 }: DocumentHeader, interactive: boolean): Promise<boolean> {
  if (ACPZ0 === 'S') return true;
  if (ACPZ0 === 'N') throw new Failure(text('mob.Doc_ImpInserireRigaTotZero'));
  return interactive && idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Doc_RigaConTotZeroConfirm'));
}
