import { chatboxOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { act } from '#ui/act.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, listRow, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import type { Order } from '../../header.ts';
import type { Note } from '../../note.ts';
import { isRefusedForGood } from '../../rules/document.ts';
import { areFixed, notesOfDocument } from '../notes.ts';

declare global {
  interface Elements { idDocumentNotePanel: NoteList }
}

/** The notes of a document, for companies whose notes have types. */
@screen('idDocumentNotePanel')
export class NoteList extends Screen<Order> {
  override readonly panel = true;
  @state() private notes: readonly Note[] | undefined;

  override async initialize(): Promise<void> {
    this.notes = await notesOfDocument(this.params.value);
  }

  protected override render(): TemplateResult {
    const isFixed = areFixed(this.params.value);
    return html`
      ${panelHead(text('mob.Doc_Note'))}
      <div class="scroll" id="idDocumentNoteList">
        ${this.notes?.map((note) => listRow({
          kind: [chatboxOutline, text('mob.Doc_Nota')], code: note.tipo, title: note.descr, ...!isFixed && { open: () => this.edit(note) },
        }))}
        ${this.notes?.length === 0 ? empty(chatboxOutline, text('mob.Doc_NessunaNota')) : nothing}
      </div>
      ${isFixed ? nothing : html`
        <footer class="foot"><div class="actions">${newButton(text('mob.G_Add'), () => this.edit(), { alone: true, id: 'idDocumentNoteAdd' })}</div></footer>`}`;
  }

  private edit(note?: Note): Promise<void> {
    return act(async () => {
      if (!note && isRefusedForGood(this.params.value)) throw new Failure(text('mob.Doc_NonModifPerErr'));
      if (await open('idDocumentNoteContainer', { order: this.params, note, typed: true })) await this.initialize();
    });
  }
}
