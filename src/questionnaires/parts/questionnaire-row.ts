import { attachOutline, cloudDoneOutline, cloudUploadOutline, createOutline, ellipsisVertical, timeOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { longMoment } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { menu } from '#ui/dialogs.ts';
import { amount, badge, iconButton, listRow } from '#ui/pieces.ts';
import type { CompilationRow } from '../questionnaires.ts';

/** What can be done with a filled-in questionnaire. */
export interface Actions { open(): void; send(): void; attachments(): void; sign(): void; remove(): void }

/** On tablets a missing button keeps its place, so that the states stay below each other. */
const noButton = html`<span class="no-button"></span>`;

/** A questionnaire in a list: one that is still needed, one that waits to be sent, or one that was sent. */
export function questionnaireRow(row: CompilationRow, actions: Actions): TemplateResult {
  const { id_quest_compila, id_comp_mrv, titolo, dt_compilazione, vedi_punteggio, punteggio, note, note_lavorazione, nr_allegati, has_layouts } = row;
  const [isWaiting, when] = [id_quest_compila && !id_comp_mrv, dt_compilazione ? longMoment(dt_compilazione) : ''];
  const offered = {
    ...(nr_allegati > 0 && { attachments: { text: text('mob.Qst_Allegati'), icon: attachOutline } }),
    ...(isWaiting && has_layouts && { sign: { text: text('mob.Qst_Firma'), icon: createOutline } }),
    ...(isWaiting && { remove: { text: text('mob.Qst_Elimina'), icon: trashOutline, danger: true } }),
  };
  const openMenu = async (event: Event): Promise<void> => {
    const wish = await menu(event, offered);
    if (wish) actions[wish]();
  };
  return listRow({
    code: when, title: titolo || html`<i>(${text('mob.Qst_QuestSenzaTitolo')})</i>`, name: [titolo || text('mob.Qst_QuestSenzaTitolo'), when].filter(Boolean).join(', '),
    lines: [note ?? '', note_lavorazione ?? ''], open: actions.open,
    end: html`
      ${vedi_punteggio === 'S' && id_quest_compila ? amount(`${punteggio ?? 0}/100`) : nothing}
      ${id_comp_mrv ? badge('good', cloudDoneOutline, text('mob.Doc_inviato')) : isWaiting ? badge('wait', timeOutline, text('mob.Doc_Da_Inviare')) : nothing}
      ${isWaiting ? iconButton(cloudUploadOutline, text('mob.Doc_Invia'), actions.send) : id_comp_mrv ? noButton : iconButton(createOutline, text('mob.Qst_Modifica'), actions.open)}
      ${Object.keys(offered).length > 0 ? iconButton(ellipsisVertical, text('mob.G_Menu'), openMenu) : noButton}`,
  });
}
