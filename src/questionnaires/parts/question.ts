import { alertCircleOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { colourOf } from '#base/colour.ts';
import { text, type TextKey } from '#base/texts.ts';
import '#ui/fields/numpad-field.ts';
import type { NumpadField } from '#ui/fields/numpad-field.ts';
import { markup } from '#ui/markup.ts';
import { icon, type Changed } from '#ui/pieces.ts';
import '../questionnaires.css';
import type { QuestionnaireQuestion } from '../questionnaires.ts';
import { chosenOf, neededNote, type Answer, type Answers } from '../rules/compilation.ts';

interface Shown {
  readonly number: number;
  readonly answers: Answers;
  /** Whether each answer can have a note. One that needs a note always can. */
  readonly hasNotes: boolean;
  readonly problem?: TextKey | undefined;
  /** Without this the answers can only be read. */
  readonly change?: ((answer: Answer) => void) | undefined;
}

/** A question with its possible answers, and a note. */
export function questionField(question: QuestionnaireQuestion, { number, answers, hasNotes, problem, change }: Shown): TemplateResult {
  const { id_domanda, testo_r, scelte } = question;
  const [choice, answer] = [chosenOf(question, answers), answers[id_domanda] ?? { note: '' }];
  const needed = neededNote(choice);
  const isShown = change ? hasNotes || needed : answer.note;
  const isNote = problem && problem !== 'mob.Qst_RispATutteDom';
  const label = `${text('mob.Qst_Note')}${needed && change ? '*' : ''}`;
  const write = ({ target }: Changed<HTMLInputElement | NumpadField>): void => change?.({ ...answer, note: String(target.value) });
  return html`
    <fieldset class="question ${problem && !isNote ? 'missing' : ''}" ?disabled=${!change} data-question=${id_domanda}>
      <legend>${number}. ${markup(testo_r ?? '')}</legend>
      <div class="answers">${scelte.map(({ id_scelta, scelt_testo, scelt_colore }) => {
        const colour = colourOf(scelt_colore);
        return html`
          <label class="answer" style=${colour ? `--colour: ${colour}` : nothing}>
            <input type="radio" name=${id_domanda} .checked=${id_scelta === choice?.id_scelta} @change=${() => change?.({ ...answer, choice: id_scelta })} />${scelt_testo}
          </label>`;
      })}</div>
      ${!isShown
        ? nothing
        : needed === 'C'
          ? html`<numpad-field class=${isNote ? 'ion-invalid ion-touched' : ''} tipo="SCO" label=${label} ?disabled=${!change} .value=${answer.note} @ionInput=${write}></numpad-field>`
          : html`<label class="field ${isNote ? 'missing' : ''}"><span class="label">${label}</span><input .value=${answer.note} @input=${write} /></label>`}
      ${problem ? html`<p class="problem" role="alert">${icon(alertCircleOutline)}${text(problem)}</p>` : nothing}
    </fieldset>`;
}
