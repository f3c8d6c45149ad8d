import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import { attempt } from '#ui/act.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import type { Changed } from '#ui/pieces.ts';
import type { EditedRow } from '../edited.ts';

interface Figure {
  readonly id: string;
  readonly label: string;
  readonly value: Amount | null;
  readonly decimals: number;
  readonly unit?: string;
  readonly look?: 'short';
  /** Whether only whole numbers count, so that 2.7 becomes 2. */
  readonly whole?: boolean;
  /** Whether the keypad has a key for the sign. */
  readonly signed?: boolean;
  /** Without this the user can't type the figure. */
  readonly change?: ((typed: Amount) => unknown) | false;
}

/** A figure of the row in the editor. Nothing changes if the user types the one that is shown, and a refused one is replaced by it. */
export function figure({ draft }: EditedRow, { id, label, value, decimals, unit = '', look, whole = false, signed = false, change }: Figure): TemplateResult {
  const shown = Number(rounded(big(value), decimals));
  const typed = async ({ target }: Changed<NumpadField>): Promise<void> => {
    const before = draft.value;
    const number = whole ? rounded(big(Math.trunc(Number(target.typed)))) : rounded(big(target.typed), decimals);
    if (change && Number(number) !== shown) await attempt(async () => change(number));
    if (draft.value === before) target.value = shown;
  };
  return html`
    <numpad-field id=${id} class=${look ?? ''} label=${label} unit=${unit} tipo=${signed ? 'SCO' : ''} decimals=${decimals} ?disabled=${!change}
      .value=${live(shown)} @ionChange=${typed}></numpad-field>`;
}
