import { attachOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { all_calcolaDimensioneDaKb, all_getEstensioneFile, all_getIconaFile } from '#attachments/rules/file-kinds.ts';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { mime_type_json } from '#device/file-types.ts';
import { dataFolder } from '#device/files.ts';
import { all_apriFile } from '#device/open-file.ts';
import { act } from '#ui/act.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, iconButton, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { pathOf, qst_deleteAllegatoQuestionario } from '../files.ts';
import { qst_getAllegatiQuestCompila, type CompilationAttachment } from '../questionnaires.ts';

declare global {
  interface Elements { allegatiQuestionario: Attachments }
}

/** The attachments of a filled-in questionnaire, by their types. Those that the server has can only be opened. */
@screen('allegatiQuestionario')
export class Attachments extends Screen<number> {
  override readonly panel = true;
  private readonly source: Source<CompilationAttachment> = {
    tables: ['quest_compila_all'], page: async () => ({ records: await qst_getAllegatiQuestCompila(db, this.params), last: true }),
  };

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.Qst_AllegatiQuestionario'))}
      <paged-list .source=${this.source} .key=${({ id_quest_compila_all }: CompilationAttachment) => id_quest_compila_all} .row=${this.row}
        .group=${({ allegato_tipo }: CompilationAttachment) => allegato_tipo ?? ''} .none=${empty(attachOutline, text('mob.G_NoData'))}></paged-list>`;
  }

  private readonly row = (attachment: CompilationAttachment): TemplateResult => {
    const { nome_file, descrizione, dimensione, whenlog, inviato } = attachment;
    const name = nome_file ?? '';
    return listRow({
      kind: [all_getIconaFile(name), all_getEstensioneFile(name)], title: name,
      lines: [descrizione ?? '', [all_calcolaDimensioneDaKb(dimensione ?? 0), whenlog && momentText(whenlog)].filter(Boolean).join(' · ')],
      open: () => act(async () => all_apriFile(await dataFolder.url(pathOf(attachment)), mime_type_json[all_getEstensioneFile(name).toLowerCase()] ?? '', name)),
      end: inviato === 'S' ? nothing : iconButton(trashOutline, text('mob.Qst_Elimina'), () => this.eliminaAllegato(attachment)),
    });
  };

  private readonly eliminaAllegato = (attachment: CompilationAttachment): Promise<void> => act(async () => {
    if (await askToDestroy('', text('mob.Qst_ConfermaElimAllegato'), text('mob.Qst_Elimina'))) await qst_deleteAllegatoQuestionario(db, attachment);
  });
}
