import { addOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { ask, chooseRecord, idOrd_openConfirm, lines } from '#ui/dialogs.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { panelHead } from '#ui/page-head.ts';
import { chip, iconButton, type Changed } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import type { MailTemplate } from '../../configuration.ts';
import type { DocumentMail } from '../mail.ts';
import { idOrd_getMailPerDoc } from '../mails.ts';
import { kindNames, kinds, recipientsOf, withAddresses, type Kind, type Recipients } from '../rules/recipients.ts';
import { idO_inviaMailDoc } from '../send.ts';
import { deleteMail, saveMail, type MailedDocument } from '../store.ts';

declare global {
  interface Elements { idDocMailEdit: MailEditor }
}

interface Edited {
  readonly document: MailedDocument;
  /** Without it a new mail is written. */
  readonly mail?: DocumentMail;
  readonly template?: MailTemplate | undefined;
}

/** A mail with a document: who gets it. What it says is in the template on the server. */
@screen('idDocMailEdit')
export class MailEditor extends FormScreen<Edited> {
  override readonly panel = true;
  override readonly firm = true;
  @state() private recipients: Recipients = recipientsOf();
  @state() private kind: Kind = 'TO';
  /** An address that is known, and another one that is typed. */
  @state() private known = '';
  @state() private typed = '';

  override initialize(): void {
    this.recipients = recipientsOf(this.params.mail?.indirizzi);
  }

  protected override entries(): unknown {
    return [this.recipients, this.known, this.typed];
  }

  protected override render(): TemplateResult {
    const { document, mail, template } = this.params;
    return html`
      ${panelHead(text(mail ? 'mob.Doc_ModificaMail' : 'mob.Doc_NuovaMail'), { about: template?.descr ?? text('mob.Doc_TemplateNonDisponibile') })}
      <div class="panel-body">
        ${mail?.err_msg ? html`<p class="problem" id="idDocMailErrore">${lines(mail.err_msg)}</p>` : nothing}
        ${kinds.map((kind) => this.list(kind))}
        ${this.addressFields()}
      </div>
      <footer class="panel-foot">
        ${mail ? html`<button type="button" class="btn danger" id="idDocMailEditDeleteButton" @click=${this.erase}>${text('mob.Doc_Cancella')}</button>` : nothing}
        <button type="button" class="btn" id="idDocMailEditSaveButton" @click=${() => act(() => this.salvaMail(false))}>${text('mob.Doc_Salva')}</button>
        <button type="button" class="btn main" id="idDocMailEditInviaButton" ?disabled=${!document.isErp && (!document.idMrv || document.isChanged)}
          @click=${() => act(() => this.salvaMail(true), text('mob.Load_InvioMail'))}>${text('mob.Doc_Invia')}</button>
      </footer>`;
  }

  private list(kind: Kind): TemplateResult {
    const remove = (address: string) => (): void => {
      this.recipients = { ...this.recipients, [kind]: this.recipients[kind].toSpliced(this.recipients[kind].indexOf(address), 1) };
    };
    return html`
      <div class="field several">
        <div>
          <span class="label">${kindNames[kind]}</span>
          <div class="chips">${this.recipients[kind].map((address) => chip(address, undefined, remove(address)))}</div>
        </div>
        ${iconButton(addOutline, `${text('mob.G_Add')} ${kindNames[kind]}`, () => this.choose(kind), '')}
      </div>`;
  }

  /** The known addresses of the customer, as the user sees them. */
  private get addresses(): (readonly [address: string, text: string])[] {
    return this.params.document.addresses.flatMap(({ email, nota }) => (email ? [[email, nota ? `${email} - ${nota}` : email] as const] : []));
  }

  /** Adds a known address to these recipients. If there is none, the user can type one. */
  private async choose(kind: Kind): Promise<void> {
    const { addresses } = this;
    const chosen = addresses.length ? await chooseRecord(text('mob.Doc_ScegliIndirizzo'), addresses, ([, text]) => text) : undefined;
    if (chosen) await this.add(kind, [chosen[0]]);
    else this.kind = kind;
    if (!addresses.length) await this.querySelector<HTMLIonInputElement>('#idDocMailIndirLibero')!.setFocus();
  }

  private addressFields(): TemplateResult {
    return html`
      <div class="fields">
        <select-field id="idDocMailIndirTipo" class="short" label=${text('mob.Doc_Tipo')} .value=${live(this.kind)} .options=${kinds.map((kind) => [kind, kindNames[kind]])}
          @ionChange=${({ target }: Changed<SelectField>) => { this.kind = target.value as Kind; }}></select-field>
        <select-field id="idDocMailIndirizzo" clearable label=${text('mob.Doc_ScegliIndirizzo')} .value=${live(this.known)} .options=${this.addresses}
          @ionChange=${({ target }: Changed<SelectField>) => { this.known = String(target.value); }}></select-field>
        <ion-input id="idDocMailIndirLibero" class="field" type="email" inputmode="email" label=${text('mob.Doc_IndirizzoLibero')} label-placement="stacked" .value=${this.typed}
          @ionInput=${({ target }: Changed<HTMLIonInputElement>) => { this.typed = String(target.value ?? ''); }}></ion-input>
        <button type="button" class="btn" id="idDocMailEditAddAddress" ?disabled=${!this.known.trim() && !this.typed.trim()} @click=${this.addEntered}>
          ${text('mob.G_Add')}
        </button>
      </div>`;
  }

  /** Adds what the user has chosen and typed below the recipients. */
  private readonly addEntered = (): Promise<boolean> => {
    const { kind, known, typed } = this;
    Object.assign(this, { kind: 'TO', known: '', typed: '' });
    return this.add(kind, [known, typed]);
  };

  /** The answer is no if something can't be an address. */
  private async add(kind: Kind, given: readonly string[]): Promise<boolean> {
    const { recipients, refused } = withAddresses(this.recipients, kind, given);
    this.recipients = recipients;
    if (refused.length) await ask('', `${text('mob.Doc_IndirNonValido')}:\n${refused.join('\n')}`);
    return refused.length === 0;
  }

  /** Stores the mail, and sends it if the user wants to. How this ends is stored, too: a mail that failed can be opened and sent again. */
  private async salvaMail(isSent: boolean): Promise<void> {
    const { document, mail, template } = this.params;
    if (!await this.addEntered()) return; // an address that is only typed counts, too
    if (!kinds.some((kind) => this.recipients[kind].length)) throw new Failure(text('mob.Doc_NoDestMail'));
    const id = await saveMail(db, document, { id: mail?.id_mail_doc, template: template?.idtpl ?? mail?.id_template ?? null, recipients: this.recipients });
    if (isSent) {
      const saved = (await idOrd_getMailPerDoc(db, document.id, { unsentOnly: false })).filter(({ id_mail_doc }) => id_mail_doc === id);
      const { idMrv, idErp, isErp, company } = document;
      const isDone = await idO_inviaMailDoc(db, saved, { idMrv: idMrv === null ? null : String(idMrv), idErp, isErp, company });
      await ask('', text(isDone ? 'mob.G_InvioMailCompletato' : 'mob.G_InvioMailCompletatoConErrori'));
    }
    this.close();
  }

  private readonly erase = (): Promise<void> => act(async () => {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Doc_CancellareEmail'))) return;
    await deleteMail(db, this.params.mail!.id_mail_doc);
    this.close();
  });
}
