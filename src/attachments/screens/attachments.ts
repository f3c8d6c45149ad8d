import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import { newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { AttachmentOwner } from '../owner.ts';
import '../parts/attachment-list.ts';
import { all_getTipiAllPerArea } from '../types.ts';

declare global {
  interface Elements { allegatiPanel: Attachments }
}

interface Params {
  readonly owner: AttachmentOwner;
  /** Whether the user came to attach something, and chooses it at once. */
  readonly adds?: boolean;
}

/** The attachments of one thing: a document, an event, an article. */
@screen('allegatiPanel')
export class Attachments extends Screen<Params> {
  @state() private canAdd = false;

  override async initialize(): Promise<void> {
    const { owner, adds } = this.params;
    if (!owner.add) return;
    const types = await all_getTipiAllPerArea(db, owner.area, { codDoc: owner.codDoc ?? '', company: owner.company, onlyUploadable: true });
    this.canAdd = types.length > 0;
    if (this.canAdd && adds) await attempt(this.add);
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Allegati'))}
      <div class="scroll"><attachment-list .owner=${this.params.owner}></attachment-list></div>
      ${this.canAdd ? html`<footer class="foot"><div class="actions">${newButton(text('mob.Pra_NuovoAllegato'), this.add, { alone: true, id: 'addAllegato' })}</div></footer>` : nothing}`;
  }

  private readonly add = (): Promise<void> => this.querySelector('attachment-list')!.nuovoAllegato();
}
