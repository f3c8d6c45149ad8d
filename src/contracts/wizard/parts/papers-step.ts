import { alertCircleOutline, checkmarkCircleOutline, folderOpenOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { resumed } from '#device/app.ts';
import { openToSign } from '#device/pdf.ts';
import { signHint } from '#documents/signed/parts/pdf-row.ts';
import { act, attempt } from '#ui/act.ts';
import { badge, iconButton, listRow } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { idContHlv_caricaContrHlv, takeBack, type SignedPaper } from '../../papers/signed.ts';
import { draft } from '../draft.ts';

/** The documents that the customer signs, with the number of signatures. A tap opens a document in the program that signs it. */
@customElement('papers-step')
export class PapersStep extends View {
  @state() private papers: readonly SignedPaper[] = [];

  override async initialize(): Promise<void> {
    this.papers = await idContHlv_caricaContrHlv(draft.value);
  }

  protected override render(): TemplateResult {
    return html`
      <div class="panel-body">
        ${this.papers.some(({ non_firmati }) => non_firmati > 0) ? signHint() : nothing}
        <div class="card read" id="listaContrHlvSistemPdf">${this.papers.map((paper) => this.row(paper))}</div>
      </div>`;
  }

  private row(paper: SignedPaper): TemplateResult {
    const { name, firmati, non_firmati } = paper;
    const count = `(${firmati}/${firmati + non_firmati})`;
    return listRow({
      title: name, open: () => act(() => this.sign(paper)),
      end: html`
        ${non_firmati > 0 ? badge('bad', alertCircleOutline, count) : badge('good', checkmarkCircleOutline, count)}
        ${iconButton(folderOpenOutline, text('mob.G_Sfoglia'), () => act(() => this.replace(paper)))}`,
    });
  }

  /** A document may also be signed in its place. */
  private async sign(paper: SignedPaper): Promise<void> {
    void resumed().then(() => { if (this.isConnected) void attempt(() => this.initialize()); });
    await openToSign(paper.path).catch((error: Error) => { throw new Failure(text('mob.Cohv_AppPerFirmaNonInstallata'), { cause: error }); });
  }

  /** Takes the signed document that another program has stored elsewhere. */
  private async replace(paper: SignedPaper): Promise<void> {
    await takeBack(paper, this.papers);
    await this.initialize();
  }
}
