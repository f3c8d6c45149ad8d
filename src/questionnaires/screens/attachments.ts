/*
 * Shows the attachments of one filled-in questionnaire in a grouped list and changes them directly
 * in the database. Each row opens its file, and rows that were not sent also get a menu to edit
 * the description, replace the file or delete it. The menu's choice goes to one of three handlers,
 * which ask the user first and then call the database functions. The handlers keep no copy of the
 * rows.
 */
import { attachOutline, ellipsisVertical } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { all_selezionaAllegato } from '#attachments/picked.ts';
import { all_calcolaDimensioneDaKb, all_getEstensioneFile, all_getIconaFile } from '#attachments/rules/file-kinds.ts';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { askToDestroy, menu } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, iconButton, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { describeFile, redescribe, replaceFile, showFile, shownFile } from '../attach.ts';
import { qst_deleteAllegatoQuestionario } from '../files.ts';
import { qst_getAllegatiQuestCompila, type CompilationAttachment } from '../questionnaires.ts';

declare global {
  interface Elements { allegatiQuestionario: Attachments }
}

interface Params { readonly company: number; readonly id_quest_compila: number }

/** The attachments of a filled-in questionnaire, by their types. Those that the server has can only be opened. */
@screen('allegatiQuestionario')
export class Attachments extends Screen<Params> {
  override readonly panel = true;
  /**
   * The query is a function, so it reads the params when it runs and not when the field is
   * created.
   */
  private readonly source: Source<CompilationAttachment> = onePage(['quest_compila_all'], () => qst_getAllegatiQuestCompila(db, this.params.id_quest_compila));

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.Qst_AllegatiQuestionario'))}
      <paged-list .source=${this.source} .key=${({ id_quest_compila_all }: CompilationAttachment) => id_quest_compila_all} .row=${this.row}
        .group=${({ allegato_tipo }: CompilationAttachment) => allegato_tipo ?? ''} .none=${empty(attachOutline, text('mob.G_NoData'))}></paged-list>`;
  }

  /**
   * An arrow function, because the list gets it as a plain value and it still needs this form as
   * "this". A row without a moment drops that part, so no separator is left at the end of the
   * line.
   */
  private readonly row = (attachment: CompilationAttachment): TemplateResult => {
    const { nome_file, descrizione, dimensione, whenlog, inviato } = attachment;
    const name = nome_file ?? '';
    return listRow({
      kind: [all_getIconaFile(name), all_getEstensioneFile(name)], title: name,
      lines: [descrizione ?? '', [all_calcolaDimensioneDaKb(dimensione ?? 0), whenlog && momentText(whenlog)].filter(Boolean).join(' · ')],
      // Opening works for sent rows too. The menu is left out only for exactly "S", so a null
      // still gets one.
      open: () => act(async () => showFile(await shownFile(attachment))),
      end: inviato === 'S' ? nothing : iconButton(ellipsisVertical, text('mob.G_Menu'), (event) => this.offer(event, attachment)),
    });
  };

  private async offer(event: Event, attachment: CompilationAttachment): Promise<void> {
    const wish = await menu(event, {
      edit: text('mob.Qst_Modifica'), replace: text('mob.All_SostituisciAllegato'), remove: { text: text('mob.Qst_Elimina'), danger: true },
    });
    // The handler is called on the object literal, so "this" would be that literal in a normal
    // method. That is why the three are arrow functions. A dismissed menu does nothing.
    if (wish) await act(() => ({ edit: this.modificaAllegato, replace: this.sostituisciAllegato, remove: this.eliminaAllegato })[wish](attachment));
  }

  private readonly modificaAllegato = async (attachment: CompilationAttachment): Promise<void> => {
    const descrizione = await describeFile(await shownFile(attachment));
    // Only undefined means that nothing was entered. An empty text is stored and so clears the
    // description.
    if (descrizione !== undefined) await redescribe(db, attachment, descrizione);
  };

  private readonly sostituisciAllegato = async (attachment: CompilationAttachment): Promise<void> => {
    // The new file is picked for the type that the attachment already has. Without a pick, the old
    // file stays.
    const [file] = await all_selezionaAllegato(db, { area: 'QUEST', company: this.params.company, type: attachment.id_tipo_allegato });
    if (file) await replaceFile(db, attachment, file);
  };

  private readonly eliminaAllegato = async (attachment: CompilationAttachment): Promise<void> => {
    if (await askToDestroy('', text('mob.Qst_ConfermaElimAllegato'), text('mob.Qst_Elimina'))) await qst_deleteAllegatoQuestionario(db, attachment);
  };
}
