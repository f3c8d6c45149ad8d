import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { panelHead } from '#ui/page-head.ts';
import { screen } from '#ui/screen.ts';
import type { CaseStep } from '../../case.ts';
import { idPra_eliminaNotaPra, idPra_salvaNotaPratica } from '../save-note.ts';

declare global {
  interface Elements { praticheNotePanel: NoteEditor }
}

interface Wanted {
  readonly step: CaseStep;
  /** The note that is changed. Without one it is a new note. */
  readonly note?: PraticheNoteRow;
  /** Whether notes may be public in the company of the case. */
  readonly mayBePublic: boolean;
}

/** Writes a note on a step, or changes or deletes one. It answers with true if anything was stored. */
@screen('praticheNotePanel')
export class NoteEditor extends FormScreen<Wanted, boolean> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private entry: { note: string; pubblica: 'S' | 'N' } = { note: '', pubblica: 'N' };

  protected override entries(): unknown {
    return this.entry;
  }

  override initialize(): void {
    const { note } = this.params;
    if (note) this.entry = { note: note.note ?? '', pubblica: note.pubblica === 'S' ? 'S' : 'N' };
  }

  protected override render(): TemplateResult {
    const { step, note, mayBePublic } = this.params;
    return html`
      ${panelHead(text(note ? 'mob.Pra_ModNotaPra' : 'mob.Pra_NuovaNotaPra'))}
      <div class="panel-body">
        <label class="field long">
          <span class="label">${text('mob.Pra_NotaText')}</span>
          <textarea id="idNotaPraText" rows="5" maxlength="250" autofocus .value=${this.entry.note} @input=${this.write}></textarea>
        </label>
        ${mayBePublic ? html`<ion-toggle id="idNotaPraPub" justify="space-between" ${bind(this.entry, 'pubblica')}>${text('mob.Pra_PubblicaNota')}</ion-toggle>` : nothing}
      </div>
      <footer class="panel-foot">
        ${note ? html`<button type="button" class="btn danger" id="idEliminaNotaPra" @click=${() => this.store(() => idPra_eliminaNotaPra(db, note, step))}>${text('mob.Pra_EliminaNota')}</button>` : nothing}
        <button type="button" class="btn main" @click=${this.save}>${text('mob.Pra_SalvaNota')}</button>
      </footer>`;
  }

  private readonly write = ({ target }: Event): void => {
    this.entry = { ...this.entry, note: (target as HTMLTextAreaElement).value };
  };

  /** A note that hasn't changed is not sent again: the office may have corrected it. */
  private readonly save = (): void => {
    if (this.unsaved()) void this.store(() => idPra_salvaNotaPratica(db, this.params.step, this.entry, this.params.note));
    else this.close();
  };

  private readonly store = (work: () => Promise<void>): Promise<void> => act(async () => {
    await work();
    this.close(true);
  });
}
