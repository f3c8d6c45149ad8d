import { cloudUploadOutline, folderOpenOutline, refreshOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { all_scaricaModuli, formsOf } from '#attachments/event-forms.ts';
import type { SignedFileEntry } from '#attachments/save-files.ts';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { resumed } from '#device/app.ts';
import { openToSign } from '#device/pdf.ts';
import { pdfRow, signHint } from '#documents/signed/parts/pdf-row.ts';
import { takeBackPdf } from '#documents/signed/pdfs.ts';
import { act, attempt } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import { icon, iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { sendForms } from '../send.ts';

declare global {
  interface Elements { moduliCompilatiImpianto: EventForms }
}

interface Params { readonly company: number; readonly id_eve: number; readonly id_pratica_t: number; readonly types: readonly AllegatoTipoRow[] }

/** The forms that were filled in for an event. They are signed in another app, and then sent to the case. */
@screen('moduliCompilatiImpianto')
export class EventForms extends Screen<Params> {
  override readonly panel = true;
  @state() private files: readonly SignedFileEntry[] = [];

  override async initialize(): Promise<void> {
    this.files = await formsOf(this.params.company, this.params.id_eve);
  }

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.Plan_ModuliCompilati'), { end: html`
        ${iconButton(folderOpenOutline, text('mob.G_Sfoglia'), this.takeBack)}
        ${iconButton(refreshOutline, text('mob.Pra_Aggiorna'), this.renew)}` })}
      <div class="panel-scroll" id="moduliCompilList">
        ${this.files.some(({ firmato }) => !firmato) ? signHint() : nothing}
        ${this.files.map((file) => pdfRow(file, [`${file.size} byte`, momentText(file.last_edit)], () => this.sign(file)))}
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn main" @click=${this.send}>${icon(cloudUploadOutline)}${text('mob.Doc_Invia')}</button>
      </footer>`;
  }

  /** A form may also be signed in its place. */
  private readonly sign = ({ path }: SignedFileEntry): Promise<void> => act(async () => {
    void resumed().then(() => { if (this.isConnected) void attempt(() => this.initialize()); });
    await openToSign(path);
  });

  private readonly takeBack = (): Promise<void> => act(async () => {
    await takeBackPdf(this.files, text('mob.Plan_ModuliCompilati'));
    await this.initialize();
  });

  private readonly renew = (): Promise<void> => act(async () => {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_RiscarModuliConferma'))) return;
    const { company, id_eve } = this.params;
    const { types } = await all_scaricaModuli(db, company, id_eve, true);
    this.params = { ...this.params, types };
    await this.initialize();
  });

  private readonly send = (): Promise<void> => act(() => sendForms(db, this.files, this.params));
}
