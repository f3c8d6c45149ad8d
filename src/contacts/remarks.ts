import { text } from '#base/texts.ts';
import { ask } from '#ui/dialogs.ts';

/** The names of people that the user is told about at the end of a synchronisation. */
export interface Remarks {
  /** The server no longer lists these people, but some of their data is unsent. */
  readonly kept?: readonly string[];
  /** The server sent these people without an id. */
  readonly withoutId?: readonly string[];
}

/** Shows the remarks, if there are any, without waiting for the user. */
export function tellRemarks({ kept = [], withoutId = [] }: Remarks): void {
  const remarks = [[text('mob.Rubr_KeptUnsent'), kept], [text('mob.Rubr_WithoutId'), withoutId]] as const;
  const told = remarks.filter(([, names]) => names.length > 0).map(([remark, names]) => `${remark}<br>${names.join(', ')}`);
  if (told.length > 0) void ask(text('mob.G_Attenzione'), told.join('<br><br>'));
}
