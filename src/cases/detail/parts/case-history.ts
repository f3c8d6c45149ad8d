import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import type { CaseListRow } from '../../case.ts';
import { idPra_caricaPassiPratica, type StepHistoryEntry } from '../../history.ts';
import { historyTimeline, noteTimeline, type HistoryNotes } from './timeline.ts';

declare global {
  interface HTMLElementTagNameMap { 'case-history': CaseHistory }
}

/** What has happened in a case. Only the server knows all of it. */
@customElement('case-history')
export class CaseHistory extends LoadingPart<readonly StepHistoryEntry[]> {
  @property({ attribute: false }) head!: CaseListRow;
  @property({ attribute: false }) notes!: HistoryNotes;

  /** A note that was sent meanwhile is on the server now, but not in what was loaded before. */
  protected override willUpdate(changed: PropertyValues<this>): void {
    const unsent = new Set(this.notes.unsent.map(({ id_app_note }) => id_app_note));
    const before = changed.get('notes')?.unsent ?? [];
    if (before.some(({ id_app_note }) => !unsent.has(id_app_note))) void this.initialize();
  }

  protected override async load(): Promise<readonly StepHistoryEntry[]> {
    if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
    return idPra_caricaPassiPratica(db, this.head);
  }

  /** Notes that are not sent yet are there in any case. */
  protected override render(): TemplateResult {
    const { unsent, change } = this.notes;
    return html`${this.content || unsent.length === 0 ? nothing : noteTimeline(unsent, change)}${super.render()}`;
  }

  protected override draw(entries: readonly StepHistoryEntry[]): TemplateResult {
    return historyTimeline(entries, this.notes);
  }
}
