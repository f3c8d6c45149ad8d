import { signal, type Signal } from '@preact/signals-core';
import { checkboxOutline, documentTextOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { date2Language, momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { currentKey } from '#contacts/current-key.ts';
import { idOf } from '#contacts/person.ts';
import '#contacts/parts/subject-pages.ts';
import { idRubr_getAnagrafica, type SubjectData } from '#contacts/subject.ts';
import { idSO_lanciaSyncPunt } from '#contacts/subject-sync/areas.ts';
import { getIdDitta } from '#core/company/company.ts';
import { getAttivaPresaOrdini, sendsMails } from '#core/company/modules.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { db } from '#database/db.ts';
import { newDocument } from '#document-editor/new-document.ts';
import { act, attempt } from '#ui/act.ts';
import { tell } from '#ui/dialogs.ts';
import { filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, icon, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { openMail } from '../../mails/open.ts';
import { documentsOf, type ListedDocument } from '../documents.ts';
import { errorsOf } from '../errors.ts';
import { anyDocument, anyMail, conditionsIn } from '../filter.ts';
import { mailsOf, type ListedMail } from '../mails.ts';
import { openListed } from '../open-listed.ts';
import { documentRow, sumsHead } from '../parts/document-row.ts';
import { mailRow } from '../parts/mail-row.ts';
import { sendingFoot } from '../parts/sending-foot.ts';
import { syncAllDoc } from '../refresh.ts';

declare global {
  interface Elements { documentDetail: DocumentList }
}

const tabs = { open: 'mob.G_DocInCorso', erp: 'mob.G_Consolidati', mail: 'mob.G_Mail' } as const;
type Tab = keyof typeof tabs;

/** The documents of a customer or prospect or, without one, of the whole company. */
@screen('documentDetail')
export class DocumentList extends Screen<SubjectData | undefined> {
  private readonly filters = { documents: signal(anyDocument), mails: signal(anyMail) };
  @state() private tab: Tab = getAttivaPresaOrdini() ? 'open' : 'erp';
  @state() private source!: Source<ListedDocument> | Source<ListedMail>;
  /** The local ids of the ticked documents, while some are chosen to be sent together. */
  @state() private selected: Signal<ReadonlySet<unknown>> | undefined;

  override initialize(): void {
    const [{ documents, mails }, scope] = [this.filters, { subject: this.subject }];
    this.source = this.tab === 'mail' ? mailsOf(db, scope, mails.value) : documentsOf(db, this.tab, scope, documents.value);
  }

  /** A new prospect gets another id when it is sent, which happens with its first document. */
  protected override willUpdate(): void {
    const { subject } = this;
    const now = subject && currentKey(subject);
    if (now !== subject) void attempt(async () => {
      const [person] = await idRubr_getAnagrafica(db, now!.tipo, now!.id, getIdDitta());
      if (person) this.params = person;
    });
  }

  private get subject(): SubjectKey | undefined {
    return this.params && { tipo: this.params.tipo as SubjectKey['tipo'], id: idOf(this.params) };
  }

  protected override render(): TemplateResult {
    const conditions = conditionsIn(this.filters[this.tab === 'mail' ? 'mails' : 'documents'].value);
    const shown = (Object.keys(tabs) as Tab[]).filter((tab) => ({ open: getAttivaPresaOrdini(), erp: true, mail: sendsMails() })[tab]);
    return html`
      ${pageHead(text('mob.G_Documenti'), {
        about: this.params?.rag_soc_ric,
        ids: { bar: 'idDocumentDetailToolbar', back: 'idDocumentDetailBackBtn', title: 'idTitoloDocumentDetail' },
        end: html`
          ${this.tab === 'open' ? html`
            <button type="button" class="btn" id="idMultiSelButton" aria-pressed=${Boolean(this.selected)} aria-label=${text('mob.Doc_Selezionati')}
              @click=${this.switchSelecting}>${icon(checkboxOutline)}</button>` : nothing}
          ${filterButton({ id: 'idOpenFiltroDocButton', conditions, open: this.narrow })}`,
      })}
      <nav class="tabs many" id="idDocumentsTabPanel">
        ${shown.map((tab) => html`<button type="button" class="tab" aria-pressed=${tab === this.tab} @click=${() => this.turnTo(tab)}>${text(tabs[tab])}</button>`)}
      </nav>
      <paged-list .source=${this.source} .row=${this.tab === 'mail' ? this.mail : this.document} .key=${this.tab === 'mail' ? mailKey : documentKey}
        .selection=${this.selected} .above=${this.tab === 'mail' ? undefined : sumsHead()} .fetchLatestFn=${this.refresh}
        .none=${empty(documentTextOutline, text('mob.G_NoData'))}></paged-list>
      ${this.selected ? sendingFoot({ selected: this.selected, source: this.source as Source<ListedDocument>, leave: this.switchSelecting }) : this.foot()}`;
  }

  private foot(): TemplateResult {
    const { params: person, subject } = this;
    const add = subject && this.tab === 'open'
      ? newButton(text('mob.Doc_NuovoDoc'), () => act(() => newDocument(db, { subject, visited: person?.id_destinatario })), { id: 'idNuovoDocButtonMenu' }) : nothing;
    return html`
      <footer class="foot">
        ${person ? html`<subject-pages page="Doc" .subject=${person} .end=${add}></subject-pages>` : this.lastSync()}
      </footer>`;
  }

  private lastSync(): TemplateResult {
    const time = Number(getJsonLastSyncroDate()[`${getIdDitta()}|_DOCU`] ?? 0);
    return html`<div class="tabs"><span class="synced" id="idDocumLastSyncLabel">${time ? html`${date2Language(time)} <br />( ${momentText(time)} )` : ''}</span></div>`;
  }

  private turnTo(tab: Tab): void {
    this.tab = tab;
    this.selected = undefined;
    this.initialize();
  }

  private readonly document = (one: ListedDocument): TemplateResult => documentRow(one, {
    named: !this.params,
    open: () => act(() => openListed(db, one)),
    select: this.tab === 'open' ? () => { this.selected ??= signal<ReadonlySet<unknown>>(new Set([one.id_app])); } : undefined,
    showErrors: () => act(async () => tell((await errorsOf(one)).map((error) => `- ${error}`).join('<br>'))),
  });

  private readonly mail = (one: ListedMail): TemplateResult =>
    mailRow(one, { named: !this.params, open: () => act(() => openMail(db, one, one.des_template)) });

  private readonly narrow = async (): Promise<void> => {
    const named = !this.params;
    if (this.tab === 'mail') await open('idFiltroMail', { filter: this.filters.mails, states: true, named });
    else await open('idFiltroDoc', { filter: this.filters.documents, states: this.tab === 'open', named });
    this.initialize();
  };

  private readonly refresh = (): Promise<void> => (this.params ? idSO_lanciaSyncPunt(db, this.params, '_DOCU') : syncAllDoc(db));

  private readonly switchSelecting = (): void => { this.selected = this.selected ? undefined : signal<ReadonlySet<unknown>>(new Set()); };
}

const documentKey = ({ id_app }: ListedDocument): unknown => id_app;
const mailKey = ({ id_mail_doc }: ListedMail): unknown => id_mail_doc;
