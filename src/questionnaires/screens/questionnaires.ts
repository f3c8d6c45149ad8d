import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { pageHead } from '#ui/page-head.ts';
import { newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../parts/questionnaire-list.ts';

declare global {
  interface Elements { questionariMainPanel: Questionnaires }
}

/** The questionnaires that belong to no case. */
@screen('questionariMainPanel')
export class Questionnaires extends Screen {
  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Questionari'))}
      <questionnaire-list></questionnaire-list>
      <footer class="foot"><div class="actions">
        ${newButton(text('mob.Qst_Questionario'), () => this.querySelector('questionnaire-list')!.nuovoQuestionario(), { alone: true })}
      </div></footer>`;
  }
}
