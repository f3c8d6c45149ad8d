import { html, nothing, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { idP_isAMMQU } from '#core/company/rights.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import { value, type Changed } from '#ui/pieces.ts';
import type { Content } from '../content.ts';
import type { Draft } from '../save.ts';

type Noted = Pick<Draft, 'note' | 'dt_lavorazione' | 'note_lavorazione'>;

/** The general note of a questionnaire, and the day and notes of the work if the company wants them. */
export function noteFields({ questionnaire: { titolo_note }, settings }: Content, draft: Noted, change: (changes: Partial<Noted>) => void): TemplateResult {
  const { note, dt_lavorazione, note_lavorazione } = draft;
  const hasWork = settings.QNODT === 'S' && idP_isAMMQU(settings);
  return html`
    ${titolo_note
      ? html`
        <label class="field"><span class="label">${titolo_note}</span>
          <textarea rows="2" .value=${note} @input=${({ target }: Changed<HTMLTextAreaElement>) => change({ note: target.value })}></textarea>
        </label>`
      : nothing}
    ${hasWork
      ? html`
        <div class="fields">
          <date-field label=${text('mob.Qst_DataLavorazione')} clearable .value=${dt_lavorazione}
            @ionChange=${({ target }: Changed<DateField>) => change({ dt_lavorazione: target.value })}></date-field>
          <label class="field"><span class="label">${text('mob.Qst_NoteLavorazione')}</span>
            <input .value=${note_lavorazione} @input=${({ target }: Changed<HTMLInputElement>) => change({ note_lavorazione: target.value })} />
          </label>
        </div>`
      : nothing}`;
}

/** The same notes of one that was sent. */
export function sentNotes({ questionnaire: { titolo_note } }: Content, { note, dt_lavorazione, note_lavorazione }: Noted): TemplateResult | typeof nothing {
  if (!note && !dt_lavorazione && !note_lavorazione) return nothing;
  return html`
    <dl class="values card">
      ${value(titolo_note ?? text('mob.Qst_Note'), note)}
      ${value(text('mob.Qst_DataLavorazione'), dt_lavorazione && dateText(dt_lavorazione))}
      ${value(text('mob.Qst_NoteLavorazione'), note_lavorazione)}
    </dl>`;
}
