import { documentTextOutline, folderOpenOutline, refreshOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import type { SignedFileEntry } from '#attachments/save-files.ts';
import { pdfTypes } from '#attachments/types.ts';
import { momentText } from '#base/dates.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { resumed } from '#device/app.ts';
import { openToSign } from '#device/pdf.ts';
import { act, attempt } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { masked } from '#ui/mask.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Order } from '../../header.ts';
import { isSignedOnDevice } from '../../rules/features.ts';
import { pdfRow, signHint } from '../parts/pdf-row.ts';
import { checkDocFirmati, listPdfs, renewPdfs, storeInDocument, takeBackPdf } from '../pdfs.ts';
import type { PdfType } from '../server-prints.ts';

declare global {
  interface Elements { documentiFirmati: SignedPdfs }
}

interface Params {
  readonly order: Order;
  /** Whether the PDFs are made anew. */
  readonly anew: boolean;
}

/** The PDFs of a document that its customer signs. */
@screen('documentiFirmati')
export class SignedPdfs extends Screen<Params> {
  override readonly panel = true;
  /** Undefined until they are loaded. */
  @state() private files: readonly SignedFileEntry[] | undefined;
  @state() private types: readonly PdfType[] = [];

  override initialize(): Promise<void> {
    return masked(text('mob.Load_Loading'), () => this.load(this.params.anew));
  }

  /** The type decides where the server puts the PDFs. */
  override mayLeave(): boolean {
    if (this.files?.length && this.types.length > 0 && !this.params.order.value.id_tipo_all) throw new Failure(text('mob.Doc_SelezAreaAll'));
    return true;
  }

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.Doc_AllegatiDocumento'), { end: html`
        ${iconButton(folderOpenOutline, text('mob.G_Sfoglia'), this.takeBack)}
        ${iconButton(refreshOutline, text('mob.Pra_Aggiorna'), this.renew)}` })}
      ${this.files?.length === 0 ? html`<div class="panel-body">${empty(documentTextOutline, text('mob.G_NoData'))}</div>` : this.list()}`;
  }

  private list(): TemplateResult {
    const { id_tipo_all, stato_all, TPFIR } = this.params.order.value;
    const isToBeChosen = !isSignedOnDevice(TPFIR) && this.files?.some(({ firmato }) => !firmato);
    return html`
      <div class="tools">
        <select-field class="whole" id="docFirmatiArea" label=${text('mob.Doc_AreaAllegati')} .value=${id_tipo_all ?? ''}
          .options=${this.types.map(({ id_tipo_allegato, descrizione }) => [id_tipo_allegato, descrizione ?? ''] as const)}
          ?disabled=${this.types.length === 0 || stato_all === 'I'} @ionChange=${this.choose}></select-field>
      </div>
      ${isToBeChosen ? signHint() : nothing}
      <div class="panel-scroll" id="docFirmatiList">${this.files?.map((file) => pdfRow(file, [momentText(file.last_edit)], () => this.sign(file)))}</div>`;
  }

  /** After a failure the panel shows the PDFs that were there before. */
  private async load(anew: boolean): Promise<void> {
    const { order } = this.params;
    this.types = pdfTypes(order.value);
    try {
      if (anew) this.types = await renewPdfs(db, order);
    } finally {
      await this.check();
    }
    const [only, ...others] = this.types;
    if (only && others.length === 0 && !order.value.id_tipo_all) await this.store(only.id_tipo_allegato);
  }

  private async check(): Promise<void> {
    const { order } = this.params;
    const files = await listPdfs(db, order.value);
    const isSigned = (path: string): boolean => Boolean(this.files?.some((file) => file.path === path && file.firmato));
    this.files = files.map((file) => ({ ...file, firmato: isSigned(file.path) }));
    this.files = await checkDocFirmati(db, order, files);
  }

  private readonly renew = (): Promise<void> => act(async () => {
    if (await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_RiscarDocumConferma'))) await this.load(true);
  });

  private readonly takeBack = (): Promise<void> => act(async () => {
    const { cod_doc, nr_doc_web } = this.params.order.value;
    await takeBackPdf(this.files ?? [], `${cod_doc} ${nr_doc_web}`);
    await this.check();
  });

  /** A PDF may also be signed in its place. */
  private readonly sign = ({ path }: SignedFileEntry): Promise<void> => act(async () => {
    void resumed().then(() => { if (this.isConnected) void attempt(() => this.check()); });
    await openToSign(path);
  });

  private readonly choose = ({ target }: Event): Promise<void> => attempt(() => this.store((target as SelectField).value as number));

  private store(id_tipo_all: number): Promise<void> {
    return step('id_tipo_all', storeInDocument(db, this.params.order, { id_tipo_all }));
  }
}
