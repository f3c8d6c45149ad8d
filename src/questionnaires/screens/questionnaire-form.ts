/*
 * Loads a questionnaire, lets the user answer it, and on saving checks, stores, signs and sends it
 * before its closing message appears. The draft, the attribute's values and the files are held in
 * state and replaced as a whole on each change, and after each update the unsaved ones are also
 * written to a store that outlives the app. Files are copied to their place as soon as they are
 * picked, before any row exists, so closing without a save has to remove them again. A
 * questionnaire that was sent goes through the same rendering without its means of change.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { sendPicked } from '#attachments/change.ts';
import { all_selezionaAllegato } from '#attachments/picked.ts';
import { all_getTipiAllPerArea } from '#attachments/types.ts';
import { failing } from '#attachments/upload.ts';
import { longMoment } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { AttributeValue } from '#core/attributes/attribute.ts';
import '#core/attributes/parts/attribute-field.ts';
import type { AttributeField } from '#core/attributes/parts/attribute-field.ts';
import { db } from '#database/db.ts';
import { act, attempt, reason } from '#ui/act.ts';
import { choose, idOrd_openConfirm, tell } from '#ui/dialogs.ts';
import '#ui/fields/select-field.ts';
import type { Options, SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { markup } from '#ui/markup.ts';
import { masked } from '#ui/mask.ts';
import { pageHead } from '#ui/page-head.ts';
import { steps, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { describeFile, nameOf, showFile, shownFile, type ShownFile } from '../attach.ts';
import { readContent, type Content, type QuestionnaireCase } from '../content.ts';
import { keepFile, removeFiles } from '../files.ts';
import { openForms, whenSent } from '../in-use.ts';
import { fileStrip } from '../parts/file-strip.ts';
import { noteFields, sentNotes } from '../parts/notes.ts';
import { questionField } from '../parts/question.ts';
import { qst_getCfgTabQuestionario } from '../questionnaires.ts';
import { chosenOf, closingOf, hasLayouts, problemOf, scoreOf } from '../rules/compilation.ts';
import { reserveId, saveCompilation, type Draft, type Value } from '../save.ts';
import { qst_inviaQuestionarioCompilato } from '../send.ts';
import { qst_stampaEFirmaQuestionario } from '../sign.ts';
import { isSigned } from '../signed.ts';
import { unfinished } from '../unfinished.ts';

declare global {
  interface Elements { questionarioPanel: QuestionnaireForm }
}

interface Wanted {
  readonly questionnaire: number;
  /** The one that was filled in before. */
  readonly id?: number | undefined;
  /**
   * Its id links a new questionnaire to the case, its subject goes into the new row, and isOffline
   * holds back the sending after a save.
   */
  readonly ofCase?: QuestionnaireCase | undefined;
}

/** A questionnaire to be filled in, or one that was sent and can only be read. */
@screen('questionarioPanel')
export class QuestionnaireForm extends FormScreen<Wanted> {
  /**
   * Undefined until initialize has read it. Until then only the page head is shown, and takeUp has
   * nothing to work on.
   */
  @state() private content: Content | undefined;
  @state() private draft!: Draft;
  /** Whether the user has tried to save. From then on the questions show what is missing. */
  @state() private isChecked = false;
  /** Its id. A new one gets it with its first attachment, or when it is saved. */
  private id_quest_compila: number | undefined;
  /**
   * The draft and values as JSON, as they were loaded. If they are equal at the save, storeEntries
   * leaves an existing row and its answers untouched.
   */
  private storedEntries = '';
  /** The values of the attribute. */
  @state() private values: readonly AttributeValue[] = [];
  /** The attachments as they will be after the save. The files of new ones are in their place already. */
  @state() private files: readonly ShownFile[] = [];
  /**
   * New files still have no row id in this list after a save, so close would delete the files that
   * were just stored if this were not set.
   */
  private isSaved = false;
  /** Whether the entries are kept in case the phone closes the app. Before, there may be some of an earlier time. */
  private areEntriesKept = false;
  /** The types of attachments that the signed PDF can have, and the chosen one. They are only for companies that want signed PDFs. */
  @state() private pdfTypes: Options = [];
  /**
   * Empty as long as no type is chosen, and then nothing is printed or signed.
   */
  @state() private pdfType: string | number = '';

  /**
   * The form is entered in openForms before it waits for a sending to end, and close takes the
   * same params out again.
   */
  override async initialize(): Promise<void> {
    const { questionnaire, id } = this.params;
    try {
      const content = await masked(text('mob.Load_Loading'), async () => {
        openForms.add(this.params);
        if (id) await whenSent(id);
        return readContent(db, questionnaire, id);
      });
      this.files = await Promise.all(content.attachments.map(shownFile));
      [this.content, this.draft, this.values, this.id_quest_compila] = [content, content.draft, content.attribute?.values ?? [], id];
      // Must follow the assignment above, since signedEntries reads the draft and the values from
      // there. Entries taken up later don't change this text, so they count as changes.
      this.storedEntries = JSON.stringify(this.signedEntries);
      if (content.settings.QSTFI === 'S' && hasLayouts(content.questionnaire)) await this.loadPdfTypes(content.questionnaire.id_ditta);
    } catch (error) {
      // Entries of an earlier time survive a failed load, because areEntriesKept is still false
      // when close runs.
      this.close();
      throw error;
    }
  }

  protected override firstUpdated(): void {
    super.firstUpdated();
    void this.begun.then(() => attempt(this.takeUp));
  }

  /**
   * Uses the id from the params and not the reserved one, so the entries of a new questionnaire
   * are found under the same key before and after its first attachment.
   */
  private get unfinished() {
    const { questionnaire, id, ofCase } = this.params;
    return unfinished(questionnaire, id, ofCase?.id);
  }

  /** Offers the entries that were not saved when the phone closed the app. They may be about another customer. */
  private readonly takeUp = async (): Promise<void> => {
    if (!this.content) return;
    const left = this.unfinished.value;
    // If the user declines, or the questionnaire can only be read, the files of the old entries
    // are removed, since no row refers to them.
    if (left && !this.isReadOnly && await idOrd_openConfirm('', `${text('mob.Qst_TakeUp')}\n${longMoment(left.changed)}`)) {
      const files = await Promise.all(left.files.map(shownFile));
      // Only files without rows were kept, so they are added to the stored ones instead of
      // replacing them.
      [this.draft, this.values, this.files] = [left.draft, left.values, [...this.files, ...files]];
      // The kept files were copied under the id that was reserved then. Without it, the next
      // attachment would reserve another one.
      this.id_quest_compila ??= left.id;
    } else if (left) await removeFiles(db, left.files);
    // Set only after the question is answered. Any earlier, an update behind the dialog would
    // overwrite the old entries. As the flag is not reactive, the update is requested by hand, and
    // updated then writes the present state.
    this.areEntriesKept = true;
    this.requestUpdate();
  };

  protected override updated(): void {
    super.updated();
    if (!this.areEntriesKept) return;
    const { draft, values, newFiles: files, id_quest_compila: id } = this;
    // Writes null when nothing is unsaved, so entries that were changed back leave nothing to take
    // up.
    this.unfinished.value = this.unsaved() ? { changed: Date.now(), draft, values, files, id } : null;
  }

  /**
   * Clears the kept entries before the flag is lowered, and the lowered flag stops a late update
   * from writing them again. Without a save, the new files go too.
   */
  override close(): void {
    openForms.delete(this.params);
    if (this.areEntriesKept) this.unfinished.value = null;
    this.areEntriesKept = false;
    if (!this.isSaved) void removeFiles(db, this.newFiles);
    super.close();
  }

  /** The attachments that have no rows yet. */
  private get newFiles(): readonly ShownFile[] {
    return this.files.filter(({ id_quest_compila_all }) => !id_quest_compila_all);
  }

  /** One that was sent can only be read. */
  private get isReadOnly(): boolean {
    // The same field makes storeEntries refuse a save.
    return Boolean(this.content?.compilation?.id_comp_mrv);
  }

  private async loadPdfTypes(company: number): Promise<void> {
    const types = await all_getTipiAllPerArea(db, 'QUEST', { company, onlyUploadable: true, extensions: ['pdf'] });
    this.pdfTypes = types.map(({ id_tipo_allegato, descrizione }) => [id_tipo_allegato, descrizione ?? '']);
    // A single type is chosen for the user. With several the field stays empty, and with none it
    // isn't shown at all.
    if (types.length === 1) this.pdfType = types[0]!.id_tipo_allegato;
  }

  protected override entries(): unknown {
    // Files count here but not for the signature. Adding just a photo leaves isSame true, so the
    // answers aren't rewritten, while storeAttachments still gets the new list.
    return [this.signedEntries, this.files];
  }

  /** What a signature is for: everything but the attachments. */
  private get signedEntries(): unknown {
    return [this.draft, this.values];
  }

  /**
   * Makes a new object, because a change inside the old one would not cause an update. Fields that
   * are not given keep their values.
   */
  private readonly change = (changes: Partial<Draft>): void => {
    this.draft = { ...this.draft, ...changes };
  };

  protected override render(): TemplateResult {
    const { content, draft, isReadOnly } = this;
    if (!content) return html`${pageHead(text('mob.Qst_Questionario'))}<div class="scroll"></div>`;
    const { questionnaire: { titolo, testo }, questions } = content;
    const title = titolo || text('mob.Qst_QuestSenzaTitolo');
    // Counts the questions whose choice is found among their answers, so a note alone doesn't
    // count. With 3 of 5 chosen, the steps get 3 and 5. The handler for a change reads this.draft
    // again when it is called, so it builds on answers given since this render.
    const answered = questions.filter((question) => chosenOf(question, draft.answers)).length;
    return html`
      ${pageHead(text('mob.Qst_Questionario'))}
      ${questions.length > 0 ? steps(title, answered, questions.length) : html`<header class="subject"><h2>${title}</h2></header>`}
      <div class="scroll"><div class="panel-body questions">
        ${testo ? markup(testo) : nothing}
        ${this.attribute(content, isReadOnly)}
        ${questions.map((question, i) => questionField(question, {
          number: i + 1, answers: draft.answers, hasNotes: content.questionnaire.vedi_qst_note === 'S',
          problem: this.isChecked ? problemOf(question, draft.answers) : undefined,
          change: isReadOnly ? undefined : (answer) => this.change({ answers: { ...this.draft.answers, [question.id_domanda]: answer } }),
        }))}
        ${isReadOnly ? sentNotes(content, draft) : noteFields(content, draft, this.change)}${this.attachments(content, isReadOnly)}${isReadOnly ? nothing : this.signedPdf(content)}
      </div></div>
      ${isReadOnly
        ? nothing
        : html`
          <footer class="foot"><div class="panel-foot end">
            <button type="button" class="btn" @click=${() => this.salvaQuestionario(false)}>${text('mob.Qst_salvaQuestionario')}</button>
            <button type="button" class="btn main" @click=${() => this.salvaQuestionario(true)}>${text('mob.Qst_salvaInviaQuestionario')}</button>
          </div></footer>`}`;
  }

  private attribute({ attribute, questionnaire }: Content, isReadOnly: boolean): TemplateResult | typeof nothing {
    if (!attribute) return nothing;
    return html`
      <attribute-field area="QUEST" .attributo=${attribute.attribute} .initValues=${this.values} .canEdit=${!isReadOnly}
        .search=${qst_getCfgTabQuestionario(db, questionnaire)} .onChange=${({ values }: AttributeField) => { this.values = values; }}></attribute-field>`;
  }

  private attachments({ questionnaire: { vedi_btn_all } }: Content, isReadOnly: boolean): TemplateResult | typeof nothing {
    // Stored files stay visible where none may be added. The strip disappears only when there is
    // neither a file nor a way to add one.
    const canAdd = !isReadOnly && vedi_btn_all === 'S';
    if (!canAdd && this.files.length === 0) return nothing;
    return fileStrip(this.files, (file) => act(() => (isReadOnly ? showFile(file) : this.mostraActionSheetImg(file))), canAdd ? () => act(this.attach) : undefined);
  }

  private readonly attach = async (): Promise<void> => {
    const picked = await all_selezionaAllegato(db, { area: 'QUEST', company: this.content!.questionnaire.id_ditta, most: 5 });
    await sendPicked(picked, (files) => failing(files, async (file) => {
      // The copy needs an id before there is a row, so one is reserved and kept for later
      // attachments. At the save storeEntries finds no row with it and inserts one under this id.
      this.id_quest_compila ??= await reserveId(db);
      this.files = [...this.files, await shownFile(await keepFile(this.id_quest_compila, file))];
    }));
  };

  /** Offers what can be done with an attachment. One that is stored is not deleted or changed before the questionnaire is saved. */
  private async mostraActionSheetImg(file: ShownFile): Promise<void> {
    const entries = { describe: text('mob.Qst_Modifica'), show: text('mob.Qst_Visualizza'), remove: { text: text('mob.Qst_Elimina'), danger: true } };
    const wish = await choose(nameOf(file), entries);
    if (wish === 'show') await showFile(file);
    if (wish === 'remove') {
      // A stored attachment only leaves the list here, and the save gets the shorter list. A new
      // one has no row, so its file is removed at once.
      this.files = this.files.filter((other) => other !== file);
      if (!file.id_quest_compila_all) await removeFiles(db, [file]);
    }
    const descrizione = wish === 'describe' ? await describeFile(file) : undefined;
    // Replaces the entry by a copy, so that the change is seen. An empty description is accepted,
    // while undefined leaves everything as it was.
    if (descrizione !== undefined) this.files = this.files.map((other) => (other === file ? { ...file, descrizione } : other));
  }

  /** The type of attachment that the signed PDF becomes. */
  private signedPdf({ questionnaire: { firma } }: Content): TemplateResult | typeof nothing {
    if (this.pdfTypes.length === 0) return nothing;
    return html`
      <select-field label="${text('mob.Qst_TipoAllegatiPdf')}${firma ? '*' : ''}" .value=${this.pdfType} .options=${this.pdfTypes}
        @ionChange=${({ target }: Changed<SelectField>) => { this.pdfType = target.value; }}></select-field>`;
  }

  /** Refuses what is not complete. The questions show what is wrong with them, and the first one comes into sight. */
  private check({ questionnaire, settings, questions, attribute }: Content, values: readonly object[]): boolean {
    // The title may end in a star, which is cut off for the message: "Colore *" becomes "Colore".
    if (attribute?.attribute.obbligatorio && values.length === 0) throw new Failure(`${text('mob.Qst_InsValPer')} : ${attribute.attribute.titolo.replace(/\*\s*$/, '').trim()}`);
    const wrong = questions.find((question) => problemOf(question, this.draft.answers));
    // Goes back to false once all questions are in order, so the marks disappear.
    this.isChecked = wrong !== undefined;
    if (wrong) {
      this.querySelector(`[data-question="${wrong.id_domanda}"]`)?.scrollIntoView({ block: 'center' });
      return false;
    }
    // A type is demanded only if a signature is wanted, all layouts exist and there are types to
    // choose from. Without types the save goes on, and sign does nothing.
    const needsPdf = settings.QSTFI === 'S' && questionnaire.firma && hasLayouts(questionnaire);
    if (needsPdf && !this.pdfType && this.pdfTypes.length > 0) throw new Failure(text('mob.Qst_SelezionaAreaAllegatiPDF'));
    return true;
  }

  private readonly salvaQuestionario = (isSent: boolean): Promise<void> => act(async () => {
    const { content, draft, params: { ofCase } } = this;
    const { questionnaire, questions, attribute } = content!;
    // The values are asked from the field itself at the moment of saving. Without an attribute
    // there is no field, and the list is empty.
    const values = (this.querySelector<AttributeField>('attribute-field')?.getValue() ?? []) as Value[];
    if (!this.check(content!, values)) return;
    // If this throws, nothing below runs: the form stays open and isSaved stays false.
    const id = await saveCompilation(db, {
      questionnaire, questions, draft, attachments: this.files, id: this.id_quest_compila, isSame: JSON.stringify(this.signedEntries) === this.storedEntries,
      caseId: ofCase?.id, subject: ofCase?.subject,
      attribute: attribute && { id_attr_cfg: Number(attribute.attribute.id_attr_cfg), tipo_dato: attribute.attribute.tipo_dato, values },
    });
    // Comes right after the save, because the steps below can take long or fail while the files
    // already belong to a stored row.
    this.isSaved = true;
    this.settle();
    this.unfinished.value = null; // while the user signs in another app, the phone may close this one
    const problems: string[] = [];
    const note = (error: unknown): void => { problems.push(reason(error)); };
    // A failure is collected instead of thrown, so a signature that fails doesn't stop the
    // sending. Both messages are then shown together. Signing also takes place when the user saves
    // without sending.
    await this.sign(id).catch(note);
    if (isSent && !ofCase?.isOffline) await qst_inviaQuestionarioCompilato(db, id).catch(note);
    if (problems.length > 0) await tell(problems.join('\n'));
    // With thresholds 10 and 20, a score of 9 gets message 1, 10 gets message 2 and 20 gets
    // message 3. Without a threshold or a text for that number, no message opens.
    const closing = closingOf(questionnaire, scoreOf(questions, draft.answers));
    if (closing) await open('closingMessage', closing);
    this.close();
  });

  /** Prints the questionnaire and has it signed, unless the answers are still those that were signed before. */
  private async sign(id: number): Promise<void> {
    if (!this.pdfType) return;
    // Read again, because the content in memory dates from before the save and has no row for a
    // new questionnaire.
    const { compilation } = await readContent(db, this.params.questionnaire, id);
    if (!await isSigned(db, compilation!)) await qst_stampaEFirmaQuestionario(db, id, Number(this.pdfType));
  }
}
