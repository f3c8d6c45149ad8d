import { timeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import type { AreaCode } from '#core/last-sync.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import { iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { datiSog } from '../../opened.ts';
import { subjectHeading } from '../../parts/subject-heading.ts';
import { areasOf, idSO_lanciaSyncPunt } from '../areas.ts';

declare global {
  interface Elements { idSyncPerSogPanel: SubjectSync }
}

/** Synchronises the person that is open in the address book, and nobody else. */
@screen('idSyncPerSogPanel')
export class SubjectSync extends Screen {
  protected override updated(): void {
    super.updated();
    if (!datiSog.value) this.close(); // the server no longer has it
  }

  protected override render(): TemplateResult | typeof nothing {
    const subject = datiSog.value;
    if (!subject) return nothing;
    const areas = areasOf(subject);
    return html`
      ${pageHead(text('mob.G_Syncro'))}
      <div class="scroll">
        ${subjectHeading(subject, iconButton(timeOutline, text('mob.G_UltimaSync'), ({ currentTarget }) =>
          open('idSyncDetail', { anchor: currentTarget as Element, owner: subject }), ''))}
        <div class="tiles" style="--least: min(13rem, 100%); --tile: 50px">
          ${areas.length > 1 ? this.button('idSyncPerSogAllButton', text('mob.G_SyncAll'), 'main') : nothing}
          ${areas.map(({ button, label, code }) => this.button(button, text(label), '', code))}
        </div>
      </div>`;
  }

  private button(id: string, label: string, look: string, area?: AreaCode): TemplateResult {
    return html`<button type="button" id=${id} class="btn ${look}" @click=${() => act(() => idSO_lanciaSyncPunt(db, datiSog.value!, area))}>${label}</button>`;
  }
}
