import { readerOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { syncCompanyArea } from '#core/area.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import { db } from '#database/db.ts';
import type { QuestionariRow } from '#database/rows.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { act, attempt } from '#ui/act.ts';
import { askToDestroy, idS_mostraMessaggio, onlyOrChosen } from '#ui/dialogs.ts';
import { awaited } from '#ui/mask.ts';
import '#ui/paged-list.ts';
import { busy, empty } from '#ui/pieces.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { questionnaireArea } from '../area.ts';
import type { QuestionnaireCase } from '../content.ts';
import '../questionnaires.css';
import { qst_getQuestNonCompilatiPratica } from '../download.ts';
import { qst_eliminaCompilazioneQst } from '../files.ts';
import {
  qst_getQuestCompilabiliNoWorkflow, qst_getQuestCompilabiliPerPratica, qst_getQuestionariCompilati, qst_getQuestionariPratica, type CompilationRow,
} from '../questionnaires.ts';
import { qst_inviaQuestionarioCompilato } from '../send.ts';
import { qst_stampaEFirmaQuestionario } from '../sign.ts';
import { questionnaireRow } from './questionnaire-row.ts';

declare global {
  interface HTMLElementTagNameMap { 'questionnaire-list': QuestionnaireList }
}

const tables = ['questionari', 'quest_compila', 'quest_compila_all', 'quest_compila_r', 'pratica_quest'];

/** The filled-in questionnaires: those of a case, or those that belong to none. */
@customElement('questionnaire-list')
export class QuestionnaireList extends View {
  @property({ attribute: false }) ofCase?: QuestionnaireCase;
  @property({ type: Number }) company = getIdDitta();
  /** Whether newer questionnaires are being downloaded. What is on the device is shown in the meantime. */
  @state() private isRefreshing = false;
  private readonly source: Source<CompilationRow> = {
    tables,
    page: async (offset, limit) => (this.ofCase
      ? { records: await qst_getQuestionariPratica(db, this.ofCase.id), last: true }
      : qst_getQuestionariCompilati(db, this.company, offset, limit)),
  };

  /** The first download. A new one can't be begun before it has brought the questionnaires. */
  private first: Promise<void> | undefined;

  override initialize(): void {
    this.first = attempt(() => awaited(this.refresh()));
  }

  /** Runs behind the list: the user can go on, and leave it. */
  private readonly refresh = async (): Promise<void> => {
    if (this.isRefreshing || !idDev_checkNetwork() || getSyncRunning()) return;
    const { company } = this;
    this.isRefreshing = true;
    try {
      await idS_getDitteUtente(db, questionnaireArea.section!);
      await syncCompanyArea(db, questionnaireArea, company);
      await this.askForDue();
    } finally {
      this.isRefreshing = false;
      await questionnaireArea.after!();
    }
  };

  protected override render(): TemplateResult {
    return html`
      ${busy(this.isRefreshing)}
      <paged-list .source=${this.source} .row=${this.row} .key=${({ id_questionario, id_quest_compila }: CompilationRow) => `${id_questionario}/${id_quest_compila}`}
        .fetchLatestFn=${this.refresh} .none=${empty(readerOutline, text('mob.G_NoData'))}></paged-list>`;
  }

  private readonly row = (row: CompilationRow): TemplateResult => {
    const id = row.id_quest_compila!;
    return questionnaireRow(row, {
      open: () => this.editQuestionario(row.id_questionario, row.id_quest_compila ?? undefined),
      send: () => this.send(id),
      attachments: () => attempt(() => open('allegatiQuestionario', { company: this.company, id_quest_compila: id })),
      sign: () => act(() => qst_stampaEFirmaQuestionario(db, id)),
      remove: () => this.cancellaCompilazione(id),
    });
  };

  private readonly editQuestionario = (questionnaire: number, id?: number): Promise<void> =>
    attempt(() => open('questionarioPanel', { questionnaire, id, ofCase: this.ofCase }));

  private readonly send = (id: number): Promise<void> => act(async () => {
    if (this.ofCase?.isOffline) throw new Failure(text('mob.Qst_PraOfflineImpInviare'));
    await qst_inviaQuestionarioCompilato(db, id);
    await idS_mostraMessaggio(text('mob.Qst_CompQuestInviato'));
  });

  private readonly cancellaCompilazione = (id: number): Promise<void> => act(async () => {
    if (!await askToDestroy('', text('mob.Qst_ConfermaElimQst'), text('mob.Qst_Elimina'))) return;
    await qst_eliminaCompilazioneQst(db, id);
    void this.askForDue();
  });

  /** Asks which questionnaires the case still needs. What it shows already stays if there is no answer. */
  private async askForDue(): Promise<void> {
    const { ofCase, company } = this;
    if (ofCase && idDev_checkNetwork()) await qst_getQuestNonCompilatiPratica(db, company, ofCase.id).catch(({ message }: Error) => idS_mostraMessaggio(message, 10_000));
  }

  /** Begins a new one. If there are several questionnaires, the user chooses. */
  readonly nuovoQuestionario = (): Promise<void> => act(async () => {
    const { ofCase, company } = this;
    const read = (): Promise<QuestionariRow[]> => (ofCase ? qst_getQuestCompilabiliPerPratica(db, company, ofCase.id) : qst_getQuestCompilabiliNoWorkflow(db, company));
    let offered = await read();
    if (offered.length === 0) {
      await this.first;
      offered = await read();
    }
    if (offered.length === 0) throw new Failure(text(ofCase ? 'mob.Qst_NoQuestCompPerPra' : 'mob.Qst_NoQuestComp'));
    const chosen = await onlyOrChosen(text('mob.Qst_Questionario'), offered, ({ titolo }) => titolo || text('mob.Qst_QuestSenzaTitolo'));
    if (chosen) await this.editQuestionario(chosen.id_questionario);
  });
}
