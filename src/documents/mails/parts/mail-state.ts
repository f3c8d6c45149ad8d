import { alertCircleOutline, checkmarkCircleOutline, timeOutline } from 'ionicons/icons';
import type { TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { badge, type State } from '#ui/pieces.ts';

const outcomes: Readonly<Record<string, readonly [State, string, TextKey]>> = {
  OK: ['good', checkmarkCircleOutline, 'mob.Doc_inviato'],
  ERR: ['bad', alertCircleOutline, 'mob.Doc_ConErrori'],
};

/** Whether a mail has been sent. With any other outcome it still has to be. */
export function mailState(outcome: string | null): TemplateResult {
  const [look, svg, word] = outcomes[outcome ?? ''] ?? ['wait', timeOutline, 'mob.Doc_Da_Inviare'];
  return badge(look, svg, text(word));
}
