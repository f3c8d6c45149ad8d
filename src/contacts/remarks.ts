import { text } from '#base/texts.ts';
import { ask } from '#ui/dialogs.ts';

/** What the user is told at the end of a synchronisation: the names of those who are concerned. */
export interface Remarks {
  /** The server no longer lists them, but something of theirs was not sent yet. */
  readonly kept?: readonly string[];
  /** The server sent them without an id. */
  readonly withoutId?: readonly string[];
}

/** Tells the remarks, if there are any. Nobody waits for the answer. */
export function tellRemarks({ kept = [], withoutId = [] }: Remarks): void {
  const remarks = [[text('mob.Rubr_KeptUnsent'), kept], [text('mob.Rubr_WithoutId'), withoutId]] as const;
  const told = remarks.filter(([, names]) => names.length > 0).map(([remark, names]) => `${remark}<br>${names.join(', ')}`);
  if (told.length > 0) void ask(text('mob.G_Attenzione'), told.join('<br><br>'));
}
