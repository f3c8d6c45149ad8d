// What the user is told about the colours that a save has left out.
import { plain } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { LeftOut } from '#documents/rows/save-colours.ts';

/** Lists the colours that have no date of delivery (0), and those that are no longer sold (1). */
export function leftOutText(article: string, leftOut: readonly LeftOut[]): string {
  const listed = (kind: 0 | 1, reason: TextKey): string[] => {
    const colours = leftOut.filter(({ err }) => err === kind).map(({ colore, qta }) => `${colore} - ${text('mob.Doc_Qta')} ${plain(qta)}`);
    return colours.length ? [[`${text(reason)}:`, ...colours].join('\n')] : [];
  };
  return [`${text('mob.Doc_Articolo')} ${article}`, ...listed(0, 'mob.Doc_DecNonDisp'), ...listed(1, 'mob.Doc_ArtNonOrd')].join('\n\n');
}
