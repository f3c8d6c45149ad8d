import { checkmarkDoneOutline, cloudOfflineOutline, refreshOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { act, reason } from '#ui/act.ts';
import { ask } from '#ui/dialogs.ts';
import { leavable, masked } from '#ui/mask.ts';
import { pageHead } from '#ui/page-head.ts';
import { empty, iconButton, newButton, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { sendPicked } from '../change.ts';
import { pickOfType } from '../picked.ts';
import { all_caricaAllegatoRichiesto, all_getRichiesteAllegati, isOpen, type AttachmentRequest } from '../requests.ts';
import { all_calcolaDimensioneDaKb } from '../rules/file-kinds.ts';
import { all_dimensioneMaxAllegati } from '../rules/limits.ts';
import { failing } from '../upload.ts';

declare global {
  interface Elements { caricaAllegati: AttachmentRequests }
}

/** The files that the back office asks for, one after the other. */
@screen('caricaAllegati')
export class AttachmentRequests extends Screen {
  /** The request; null if there is none, or the reason why it can't be loaded. */
  @state() private request: AttachmentRequest | null | string | undefined;

  override initialize(): Promise<void> {
    return this.getRichiesteAllegati();
  }

  /** Loads the first request, and lets the user answer it. Then comes the next one. */
  private readonly getRichiesteAllegati = (): Promise<void> => act(async () => {
    do {
      this.request = undefined;
      this.request = await leavable(() => all_getRichiesteAllegati(db, getIdDitta()).then((found) => found ?? null, reason));
    } while (await this.answer());
  });

  /** Lets the user choose a file, and sends it. The result is false when he cancels. */
  private async answer(): Promise<boolean> {
    const { request } = this;
    if (!request || typeof request === 'string') return false;
    const [file] = await pickOfType(request.tipo_allegato);
    if (!file) return false;
    const [company, id] = [getIdDitta(), request.id_richieste_allegati_app];
    const send = (again = false): Promise<void> => masked(text('mob.All_CaricamentoAllegatoInCorso'), async () => {
      if (!again || await isOpen(db, company, id)) await all_caricaAllegatoRichiesto(db, company, id, file);
    });
    if (await sendPicked([file], (files, again) => failing(files, () => send(again)))) await ask('', text('mob.All_CaricamentoCompletato'));
    return true;
  }

  protected override render(): TemplateResult {
    const { request } = this;
    const again = iconButton(refreshOutline, text('mob.Pra_Aggiorna'), this.getRichiesteAllegati);
    return html`
      ${pageHead(text('mob.G_CaricaAllegati'), { end: again })}
      <div class="scroll" id="dettaglioRichiesta">
        ${request === null ? empty(checkmarkDoneOutline, text('mob.All_NessunaRichiesta')) : nothing}
        ${typeof request === 'string' ? empty(cloudOfflineOutline, text('mob.All_ImpCaricareRichieste'), request) : nothing}
        ${request && typeof request === 'object' ? details(request) : nothing}
      </div>
      ${request && typeof request === 'object'
        ? html`<footer class="foot"><div class="actions">${newButton(text('mob.Pra_NuovoAllegato'), this.getRichiesteAllegati, { alone: true })}</div></footer>`
        : nothing}`;
  }
}

const details = ({ info_allegato, whenlog, id_richieste_allegati_app, tipo_allegato: { estensioni, dim_max } }: AttachmentRequest): TemplateResult => html`
  <div class="panel-body">
    <strong>${info_allegato}</strong>
    <dl class="values card">
      ${value(text('mob.All_Data'), whenlog && momentText(whenlog))}
      ${value(text('mob.All_NumeroRichiesta'), id_richieste_allegati_app)}
      ${value(text('mob.All_Estensioni'), estensioni || text('mob.All_EstensioniTutte'))}
      ${value(text('mob.All_DimMax'), all_calcolaDimensioneDaKb(dim_max || all_dimensioneMaxAllegati * 1024))}
    </dl>
  </div>`;
