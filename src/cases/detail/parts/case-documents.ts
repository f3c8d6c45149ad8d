import { signal, type Signal } from '@preact/signals-core';
import { documentTextOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { sendsMails } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { newDocument } from '#document-editor/new-document.ts';
import { documentsOf, type ListedDocument } from '#documents/list/documents.ts';
import { errorsOf } from '#documents/list/errors.ts';
import { anyDocument, anyMail } from '#documents/list/filter.ts';
import { mailsOf, type ListedMail } from '#documents/list/mails.ts';
import { openListed } from '#documents/list/open-listed.ts';
import { documentRow, sumsHead } from '#documents/list/parts/document-row.ts';
import { mailRow } from '#documents/list/parts/mail-row.ts';
import { sendingFoot } from '#documents/list/parts/sending-foot.ts';
import { openMail } from '#documents/mails/open.ts';
import { act } from '#ui/act.ts';
import { tell } from '#ui/dialogs.ts';
import '#ui/paged-list.ts';
import { busy, empty } from '#ui/pieces.ts';
import { allOf, onePage, type Source } from '#ui/source.ts';
import { View } from '#ui/view.ts';
import type { CaseListRow } from '../../case.ts';
import '../../cases.css';
import { idPra_getPraticheDoc } from '../documents.ts';

declare global {
  interface HTMLElementTagNameMap { 'case-documents': CaseDocuments }
}

type Listed = ListedDocument | ListedMail;
const isMail = (one: Listed): one is ListedMail => 'id_mail_doc' in one;

/** The sales documents of a case: first those that the ERP doesn't have yet, then its own, and the mails with them. Several can be ticked and sent together. */
@customElement('case-documents')
export class CaseDocuments extends View {
  @property({ attribute: false }) head!: CaseListRow;
  @state() private isLoading = false;
  /** The local ids of the ticked documents, while some are chosen. */
  @state() private selected: Signal<ReadonlySet<unknown>> | undefined;
  private readonly all: Source<Listed> = onePage(['documenti', 'pratiche_doc', 'mail_doc', 'anasog'], async () => {
    const scope = { idCase: this.head.id_pratica_t };
    const mails = sendsMails() ? [mailsOf(db, scope, anyMail)] : [];
    const lists: readonly Source<Listed>[] = [documentsOf(db, 'open', scope, anyDocument), documentsOf(db, 'erp', scope, anyDocument), ...mails];
    return (await Promise.all(lists.map(allOf<Listed>))).flat();
  });
  /** Those that can be sent from here. */
  private readonly own: Source<ListedDocument> = onePage(this.all.tables, async () =>
    (await allOf(documentsOf(db, 'open', { idCase: this.head.id_pratica_t }, anyDocument))).filter(({ id_app }) => id_app));

  /** Shows the stored documents at once, and follows what the server sends. */
  override async initialize(): Promise<void> {
    if (!idDev_checkNetwork()) return;
    this.isLoading = true;
    await this.refresh()
      .catch((error) => { if (this.isConnected) throw error; }) // whoever has left needn't know
      .finally(() => { this.isLoading = false; });
  }

  private readonly refresh = (): Promise<void> => idPra_getPraticheDoc(db, this.head);

  private select(ids?: readonly unknown[]): void {
    this.selected = ids && signal<ReadonlySet<unknown>>(new Set(ids));
    this.dispatchEvent(new Event('selecting'));
  }

  /** The foot of the page while documents are ticked. */
  foot(): TemplateResult | undefined {
    return this.selected && sendingFoot({ selected: this.selected, source: this.own, leave: () => this.select() });
  }

  protected override render(): TemplateResult {
    return html`
      ${busy(this.isLoading)}
      <paged-list .source=${this.selected ? this.own : this.all} .selection=${this.selected} .key=${this.selected ? ({ id_app }: ListedDocument) => id_app : keyOf}
        .group=${(one: Listed) => text(isMail(one) ? 'mob.G_Mail' : one.id_doc_erp ? 'mob.G_Consolidati' : 'mob.G_DocInCorso')} .fetchLatestFn=${this.refresh}
        .row=${this.row} .above=${sumsHead()} .none=${empty(documentTextOutline, text('mob.G_NoData'))}></paged-list>`;
  }

  private readonly row = (one: Listed): TemplateResult => (isMail(one) ? mailRow(one, { named: false, open: () => act(() => openMail(db, one, one.des_template)) }) : documentRow(one, {
    named: false,
    open: () => act(() => openListed(db, one, this.head.id_pratica_t)),
    showErrors: () => act(async () => tell((await errorsOf(one)).map((error) => `- ${error}`).join('<br>'))),
    select: one.id_app && !one.id_doc_erp && !this.selected ? () => this.select([one.id_app]) : undefined,
  }));

  /** Writes a new document, which belongs to the case. */
  readonly add = (): Promise<void> => act(() => {
    const { id_pratica_t: idCase, id_soggetto, id_prospect } = this.head;
    return newDocument(db, { idCase, subject: id_soggetto ? { tipo: 'S', id: id_soggetto } : { tipo: 'P', id: id_prospect! } });
  });
}

const keyOf = (one: Listed): string => (isMail(one) ? `mail ${one.id_mail_doc}` : `${one.id_app}/${one.id_mrv}/${one.id_doc_erp}`);
