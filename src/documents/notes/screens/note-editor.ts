import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { panelHead } from '#ui/page-head.ts';
import type { Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import type { Order } from '../../header.ts';
import type { Note } from '../../note.ts';
import { areFixed, notesOfDocument, saveNotes } from '../notes.ts';
import { noteTypes, withNote, withoutNote } from '../rules/notes.ts';

declare global {
  interface Elements { idDocumentNoteContainer: NoteEditor }
}

interface Edited {
  readonly order: Order;
  /** The note that is changed. Without it a new one is written. */
  readonly note: Note | undefined;
  /** Whether notes have types. Otherwise a document has only one note. */
  readonly typed?: boolean;
}

/** A note on a document. It answers with true when something has changed. */
@screen('idDocumentNoteContainer')
export class NoteEditor extends FormScreen<Edited, true> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private note: Note = { tipo: '', descr: '' };
  private types: ReturnType<typeof noteTypes> = [];

  override initialize(): void {
    const { order, note } = this.params;
    this.types = noteTypes(order.value.NOTEI, note?.tipo);
    this.note = { tipo: note?.tipo ?? (this.types.length === 1 ? this.types[0]![0] : ''), descr: note?.descr ?? '' };
  }

  protected override entries(): unknown {
    return this.note;
  }

  protected override render(): TemplateResult {
    const { order, typed, note } = this.params;
    const isFixed = areFixed(order.value);
    return html`
      ${panelHead(text('mob.Doc_Note'))}
      <div class="panel-body">
        ${typed ? this.type() : nothing}
        <label class="field">
          <span class="label">${text('mob.Doc_Nota')}</span>
          <textarea id="idDocumentDescrField" rows="6" .value=${this.note.descr} ?disabled=${isFixed}
            @input=${({ target }: Event) => { this.note = { ...this.note, descr: (target as HTMLTextAreaElement).value }; }}></textarea>
        </label>
      </div>
      ${isFixed ? nothing : html`
        <footer class="panel-foot">
          ${!typed || !note ? nothing : html`<button type="button" class="btn danger" id="idDocumentNoteDelete" @click=${this.erase}>${text('mob.Doc_Cancella')}</button>`}
          <button type="button" class="btn main" id="idDocumentNoteSave" @click=${this.save}>${text('mob.Doc_Salva')}</button>
        </footer>`}`;
  }

  /** The type is one of those that the kind of document has. Without any it is a capital letter. */
  private type(): TemplateResult {
    const set = (tipo: string): void => { this.note = { ...this.note, tipo }; };
    return this.params.order.value.NOTEI.trim()
      ? html`
        <select-field id="idDocumentTipoSelectField" label=${text('mob.Doc_Tipo')} .value=${this.note.tipo} .options=${this.types} ?disabled=${this.types.length === 1}
          @ionChange=${({ target }: Changed<SelectField>) => set(String(target.value))}></select-field>`
      : html`
        <ion-input id="idDocumentTipoField" class="field" label=${text('mob.Doc_Tipo')} label-placement="stacked" maxlength="1" .value=${this.note.tipo}
          @ionInput=${({ target }: Changed<HTMLIonInputElement>) => set(String(target.value ?? '').toUpperCase())}></ion-input>`;
  }

  private readonly save = (): Promise<void> => act(async () => {
    const { order, typed, note } = this.params;
    const isNew = typed && !note;
    if (!isNew && !this.unsaved()) return this.close(); // it need not be sent again: the office may have corrected the document
    const { descr } = this.note;
    await saveNotes(db, order, typed ? withNote(await notesOfDocument(order.value), this.note, note) : descr.trim() ? [{ tipo: '', descr }] : []);
    this.close(true);
  });

  private readonly erase = (): Promise<void> => act(async () => {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Doc_VuoiCancellareNotaAlert'))) return;
    const { order, note } = this.params;
    await saveNotes(db, order, withoutNote(await notesOfDocument(order.value), note!));
    this.close(true);
  });
}
