import { alertCircleOutline, cropOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { cacheFolder } from '#device/files.ts';
import { act } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import { badge, iconButton, picture, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isTablet, open } from '#ui/stack.ts';
import '../attachments.css';
import { keepCopy, tooLarge, type PickedAttachment } from '../picked.ts';
import { all_getEstensioneFile, all_getIconaFile, all_isImmagine } from '../rules/file-kinds.ts';

declare global {
  interface Elements { allegatoDescrPanel: PickedFiles }
}

interface Params {
  readonly files: readonly PickedAttachment[];
  /** The largest size in KB. Without it the files can only be described. */
  readonly limit?: number;
  /** The address of the picture if the file was not picked just now. */
  readonly address?: string | undefined;
}

interface Row { readonly file: PickedAttachment; readonly address?: string | undefined }

const isPicture = ({ nome }: PickedAttachment): boolean => all_isImmagine(all_getEstensioneFile(nome));
/** Whether the browser can write pictures of this type. */
const canCrop = ({ path, nome }: PickedAttachment): boolean => path !== '' && /\.(jpe?g|png|webp)$/i.test(nome);

/** The files that the user has chosen. He describes them, crops pictures, and drops what he doesn't want. */
@screen('allegatoDescrPanel')
export class PickedFiles extends Screen<Params, PickedAttachment[]> {
  override readonly panel = true;
  override readonly firm = true;
  @state() private rows: readonly Row[] = [];
  @state() private isReady = false;

  override async initialize(): Promise<void> {
    const { files, address } = this.params;
    this.rows = await Promise.all(files.map(async (file) => ({ file, address: address ?? await addressOf(file) })));
    this.isReady = true;
  }

  /** A photo that was taken just now exists nowhere else. */
  override unsaved(): boolean {
    return this.params.limit !== undefined && this.rows.some(({ file }) => !file.error);
  }

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.All_AllegatiSelezionati'))}
      <div class="panel-body" id="containerRigheAllegato">${this.rows.map(this.row)}</div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => this.close()}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" ?disabled=${!this.isReady} @click=${this.confirm}>${text('mob.G_Ok')}</button>
      </footer>`;
  }

  private readonly confirm = (): void =>
    this.close(this.rows.map(({ file }) => ({ ...file, descrizione: file.descrizione.trim() })).filter(({ error }) => !error)); // a keyboard adds a blank to each word

  private readonly row = (row: Row): TemplateResult => {
    const { file: { nome, descrizione, error }, address } = row;
    const describe = ({ target }: Changed<HTMLIonInputElement>): void => this.change(row, { descrizione: target.value as string });
    return html`
      <div class="picked">
        ${picture(address, 'thumb', all_getIconaFile(nome))}
        ${error
          ? html`<div><strong>${nome}</strong><br />${badge('bad', alertCircleOutline, error)}</div>`
          : html`
            <ion-input class="field" autocapitalize="sentences" label=${text('mob.G_DescrizioneAllegato')} label-placement="stacked" maxlength="1000" placeholder=${nome}
              .value=${descrizione} @ionInput=${describe}></ion-input>`}
        ${this.params.limit === undefined ? nothing : this.buttons(row)}
      </div>`;
  };

  private buttons(row: Row): TemplateResult {
    const remove = (): void => { this.rows = this.rows.filter((other) => other !== row); };
    const crop = (): Promise<void> => act(() => this.crop(row));
    if (isTablet()) {
      return html`${canCrop(row.file) ? iconButton(cropOutline, text('mob.All_Ritaglia'), crop) : nothing}${iconButton(trashOutline, text('mob.All_Elimina'), remove)}`;
    }
    return iconButton(ellipsisVertical, text('mob.G_Menu'), async (event) => {
      const offered = { ...(canCrop(row.file) && { crop: text('mob.All_Ritaglia') }), remove: { text: text('mob.All_Elimina'), danger: true } };
      const wish = await menu(event, offered);
      if (wish === 'remove') remove();
      else if (wish) await crop();
    });
  }

  private change(row: Row, change: Partial<PickedAttachment>, address = row.address): void {
    this.rows = this.rows.map((other) => (other === row ? { file: { ...row.file, ...change }, address } : other));
  }

  private async crop(row: Row): Promise<void> {
    const { nome, mime_type } = row.file;
    const cropped = await open('cropPicture', { address: row.address!, type: mime_type.replace('jpg', 'jpeg') });
    if (!cropped) return;
    const file = { ...row.file, path: await keepCopy(cropped, nome) };
    this.change(row, { path: file.path, error: undefined, ...tooLarge(cropped, this.params.limit!) }, await addressOf(file));
  }
}

const addressOf = async (file: PickedAttachment): Promise<string | undefined> => (file.path && isPicture(file) ? cacheFolder.url(file.path) : undefined);
