import { attachOutline, chatboxOutline, createOutline, mailOutline, pencilOutline, printOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { changesOf } from '#base/table-changes.ts';
import { text, type TextKey } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { hasTypedNotes, sendsMails } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { attachmentsOfDocument } from '#documents/attachment-owner.ts';
import { mayChange } from '#documents/changeable.ts';
import { refreshOrders } from '#documents/exchange/state.ts';
import type { Order } from '#documents/header.ts';
import { idOrd_getMailPerDoc } from '#documents/mails/mails.ts';
import { notesOfDocument, openNotes } from '#documents/notes/notes.ts';
import { printDocument } from '#documents/print/print.ts';
import { act, attempt } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import { isReadOnly } from '../rules/access.ts';
import { signDocument } from '../sign-document.ts';

/** The buttons for what belongs to a document, with the number of its mails and notes. */
@customElement('document-actions')
export class DocumentActions extends View {
  @property({ attribute: false }) order!: Order;
  /** Leaves the document, because it was deleted. */
  @property({ attribute: false }) leave!: () => void;
  @state() private mails = 0;
  /** Only some companies have several notes, so that their number matters. */
  @state() private notes = 0;
  private changes = -1;

  override async initialize(): Promise<void> {
    this.notes = hasTypedNotes(this.order.value) ? (await notesOfDocument(this.order.value)).length : 0;
  }

  protected override willUpdate(): void {
    const changes = changesOf(['mail_doc']);
    if (changes === this.changes) return;
    this.changes = changes;
    void attempt(async () => { this.mails = (await idOrd_getMailPerDoc(db, this.order.value.id_app!, { unsentOnly: false })).length; });
  }

  protected override render(): TemplateResult {
    const { order, order: { value: header } } = this;
    const { appdf, template, note_online, aree_all } = header;
    if (isReadOnly(header)) return button('idTestaDocNoteButton', chatboxOutline, 'mob.Doc_Note', this.openNotes, note_online?.length);
    const hasMails = sendsMails() && (this.mails > 0 || template.length > 0);
    return html`
      ${aree_all.length > 0 ? button('idEditDocFirma', pencilOutline, 'mob.G_Firma', () => signDocument(db, order)) : nothing}
      ${appdf && aree_all.length === 0 ? button('idEditDocPrint', printOutline, 'mob.Doc_StampaPDF', () => printDocument(db, header)) : nothing}
      ${aree_all.length > 0 && setting('ALLEDOC') === 'S'
        ? button('idEditDocAllegati', attachOutline, 'mob.G_Allegati', () => open('allegatiPanel', { owner: attachmentsOfDocument(db, header) }))
        : nothing}
      ${hasMails ? button('idEditDocMailButton', mailOutline, 'mob.G_Mail', () => open('idDocMail', order), this.mails) : nothing}
      ${button('idTestaDocNoteButton', chatboxOutline, 'mob.Doc_Note', this.openNotes, this.notes)}
      ${button('idEditTestaButton', createOutline, 'mob.Doc_ModTesta', this.editHeader)}`;
  }

  private readonly openNotes = async (): Promise<void> => {
    await openNotes(db, this.order);
    await this.initialize();
  };

  private readonly editHeader = async (): Promise<void> => {
    if (!await mayChange(db, this.order)) return;
    const saved = await open('idTestaDocContainer', this.order.value);
    if (saved === 'deleted') return this.leave();
    if (!saved) return;
    this.order.value = saved;
    await refreshOrders(db, [saved.id_app!]); // it may have been sent while the form was covered
  };
}

const button = (id: string, svg: string, label: TextKey, tap: () => Promise<unknown>, count = 0): TemplateResult => html`
  <button type="button" class="btn" id=${id} @click=${() => act(tap)}>${icon(svg, text(label))}${count ? html`<span class="count">${count}</span>` : nothing}</button>`;
