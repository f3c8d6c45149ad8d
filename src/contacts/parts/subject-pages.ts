import { documentTextOutline, idCardOutline, walletOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { date2Language, momentText } from '#base/dates.ts';
import { changesOf } from '#base/table-changes.ts';
import { text, type TextKey } from '#base/texts.ts';
import { hasDocuments } from '#core/company/modules.ts';
import type { AreaCode } from '#core/last-sync.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { icon, type Content } from '#ui/pieces.ts';
import { activeScreen, isTablet, open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { datiSog, idRubr_inizializzaCardDetail } from '../opened.ts';
import { isHuman } from '../rules/person-text.ts';
import { hasDeadlines } from '../stored-deadlines.ts';
import type { SubjectData } from '../subject.ts';
import { syncedAt } from '../synced.ts';

interface SubjectPage {
  readonly screen: 'idCardDetail' | 'idDeadLinesDetail' | 'documentDetail';
  readonly icon: string;
  readonly label: TextKey;
  /** The area that downloads its content, and the id of the text that says when it last did. */
  readonly area: AreaCode;
  readonly synced: string;
  isFor(subject: SubjectData): boolean;
}

/** In the order of the tabs. A screen about a person joins with a line here. */
const pages = {
  Scheda: { screen: 'idCardDetail', icon: idCardOutline, label: 'mob.G_Card', area: '_RUBR', synced: 'idCardLastSyncLabel', isFor: () => true },
  Scad: {
    screen: 'idDeadLinesDetail', icon: walletOutline, label: 'mob.G_Scadenze', area: '_SURF', synced: 'idDeadLineLastSyncLabel',
    isFor: hasDeadlines,
  },
  Doc: {
    screen: 'documentDetail', icon: documentTextOutline, label: 'mob.G_Documenti', area: '_DOCU', synced: 'idDocumLastSyncLabel',
    isFor: (subject) => !isHuman(subject) && hasDocuments(),
  },
} as const satisfies Record<string, SubjectPage>;

/** The foot of the pages about a person. It leads to the other pages and says when this one was last synchronised. */
@customElement('subject-pages')
export class SubjectPages extends View {
  @property() page!: keyof typeof pages;
  @property({ attribute: false }) subject!: SubjectData;
  /** The button for something new on this page. */
  @property({ attribute: false }) end: Content = nothing;
  @state() private time = 0;
  private changes = 0;

  protected override willUpdate(changed: PropertyValues<this>): void {
    const changes = changesOf(['object_sincro', 'cfg_prop']);
    if (changes === this.changes && !changed.has('subject')) return;
    this.changes = changes;
    void attempt(async () => { this.time = await syncedAt(db, this.subject, pages[this.page].area); });
  }

  protected override render(): TemplateResult {
    const dated = this.time !== 0 && (this.page !== 'Scheda' || isTablet()); // on phones the card needs the room
    const offered = Object.entries<SubjectPage>(pages).filter(([, { isFor }]) => isFor(this.subject));
    return html`
      <div class="tabs">
        ${offered.map(([code, { icon: svg, label, screen }]) => html`
          <button type="button" class="tab" id="button${code}In${this.page}" aria-pressed=${code === this.page} ?disabled=${code === this.page}
            @click=${() => this.turnTo(screen)}>
            ${icon(svg)}${text(label)}
          </button>`)}
        <span class="synced" id=${pages[this.page].synced}>${dated ? html`${date2Language(this.time)} <br />( ${momentText(this.time)} )` : ''}</span>
        ${this.end === nothing ? nothing : html`<div class="actions">${this.end}</div>`}
      </div>`;
  }

  /** Replaces this page by another one. The way back leads to where the first page was opened. */
  private turnTo(screen: SubjectPage['screen']): void {
    const shown = activeScreen.value;
    void attempt(async () => {
      if (datiSog.value?.id !== this.subject.id) await idRubr_inizializzaCardDetail(db, this.subject); // the card is that of the address book
      await open(screen, this.subject);
    });
    shown?.close();
  }
}
