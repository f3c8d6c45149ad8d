import { alertCircleOutline, checkmarkCircleOutline, timeOutline } from 'ionicons/icons';
import type { TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { badge } from '#ui/pieces.ts';

const outcomes = {
  OK: ['good', checkmarkCircleOutline, 'mob.Doc_inviato'],
  ERR: ['bad', alertCircleOutline, 'mob.Doc_ConErrori'],
  '': ['wait', timeOutline, 'mob.Doc_Da_Inviare'],
} as const;

/** Whether a mail has been sent. */
export function mailState(outcome: string | null): TemplateResult {
  const [look, svg, word] = outcomes[(outcome ?? '') as keyof typeof outcomes];
  return badge(look, svg, text(word));
}
