import { addOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { all_getIconaFile } from '#attachments/rules/file-kinds.ts';
import { text } from '#base/texts.ts';
import { iconButton, picture } from '#ui/pieces.ts';
import '../questionnaires.css';
import { nameOf, thumbnailOf, type ShownFile } from '../attach.ts';

/** The attachments of a questionnaire, side by side. Without `add` none can be added. */
export const fileStrip = (files: readonly ShownFile[], tap: (file: ShownFile) => void, add?: () => void): TemplateResult => html`
  <section class="card">
    <h3 class="section"><strong>${text('mob.Qst_Allegati')}</strong>${add ? iconButton(addOutline, text('mob.Qst_aggiungiAllegato'), add, '') : nothing}</h3>
    <div class="files">${files.map((file) => html`
      <button type="button" class="file" @click=${() => tap(file)}>${picture(thumbnailOf(file), '', all_getIconaFile(nameOf(file)))}${nameOf(file)}</button>`)}
    </div>
  </section>`;
