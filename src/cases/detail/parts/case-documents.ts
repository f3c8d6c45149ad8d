import { documentTextOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { newDocument } from '#docedit/new-document.ts';
import { documentsOf, type ListedDocument } from '#documents/list/documents.ts';
import { errorsOf } from '#documents/list/errors.ts';
import { anyDocument } from '#documents/list/filter.ts';
import { openListed } from '#documents/list/open-listed.ts';
import { documentRow } from '#documents/list/parts/document-row.ts';
import { act } from '#ui/act.ts';
import { tell } from '#ui/dialogs.ts';
import '#ui/paged-list.ts';
import { empty } from '#ui/pieces.ts';
import { pageOf, type Source } from '#ui/source.ts';
import { View } from '#ui/view.ts';
import type { CaseListRow } from '../../case.ts';
import '../../cases.css';
import { idPra_getPraticheDoc } from '../documents.ts';

declare global {
  interface HTMLElementTagNameMap { 'case-documents': CaseDocuments }
}

/** The sales documents of a case: first those that the ERP doesn't have yet, then its own. */
@customElement('case-documents')
export class CaseDocuments extends View {
  @property({ attribute: false }) head!: CaseListRow;
  @state() private isLoading = false;
  private readonly source: Source<ListedDocument> = {
    tables: documentsOf(db, 'open', {}, anyDocument).tables,
    page: async () => {
      const both = (['open', 'erp'] as const).map((stage) => pageOf(documentsOf(db, stage, { idCase: this.head.id_pratica_t }, anyDocument), 0, 0));
      return { records: (await Promise.all(both)).flatMap(({ records }) => records), last: true };
    },
  };

  /** Shows the stored documents at once, and follows what the server sends. */
  override async initialize(): Promise<void> {
    if (!idDev_checkNetwork()) return;
    this.isLoading = true;
    await idPra_getPraticheDoc(db, this.head).finally(() => { this.isLoading = false; });
  }

  protected override render(): TemplateResult {
    return html`
      ${this.isLoading ? html`<progress class="behind" aria-label=${text('mob.Load_Loading')}></progress>` : nothing}
      <paged-list .source=${this.source} .key=${({ id_app, id_mrv, id_doc_erp }: ListedDocument) => `${id_app}/${id_mrv}/${id_doc_erp}`}
        .group=${({ id_doc_erp }: ListedDocument) => text(id_doc_erp ? 'mob.G_Consolidati' : 'mob.G_DocInCorso')}
        .row=${this.row} .none=${empty(documentTextOutline, text('mob.G_NoData'))}></paged-list>`;
  }

  private readonly row = (one: ListedDocument): TemplateResult => documentRow(one, {
    named: false,
    open: () => act(() => openListed(db, one, true)),
    showErrors: () => act(async () => tell((await errorsOf(one)).map((error) => `- ${error}`).join('<br>'))),
  });

  /** Writes a new document, which belongs to the case. */
  readonly add = (): Promise<void> => act(() => {
    const { id_pratica_t: idCase, id_soggetto, id_prospect } = this.head;
    return newDocument(db, { idCase, subject: id_soggetto ? { tipo: 'S', id: id_soggetto } : { tipo: 'P', id: id_prospect! } });
  });
}
