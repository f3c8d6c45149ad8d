import {
  attachOutline, cloudDoneOutline, cloudUploadOutline, createOutline, ellipsisVertical, swapHorizontalOutline, timeOutline, trashOutline,
} from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { dateText, momentText } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import { badge, empty, iconButton, listRow, picture, type Content } from '#ui/pieces.ts';
import { isTablet } from '#ui/stack.ts';
import { addAttachments, changeAttachment, openAttachment, pictureOf, type Change } from '../change.ts';
import type { AttachmentListEntry, AttachmentOwner } from '../owner.ts';
import { all_getIconaFile } from '../rules/file-kinds.ts';

declare global {
  interface HTMLElementTagNameMap { 'attachment-list': AttachmentList }
}

interface Row { readonly entry: AttachmentListEntry; readonly address: string | undefined }

const rowsOf = (entries: readonly AttachmentListEntry[]): Promise<readonly Row[]> => Promise.all(entries.map(async (entry) => ({ entry, address: await pictureOf(entry) })));

const changes = {
  send: [cloudUploadOutline, 'mob.Doc_Invia'], describe: [createOutline, 'mob.All_ModificaAllegato'],
  replace: [swapHorizontalOutline, 'mob.All_SostituisciAllegato'], remove: [trashOutline, 'mob.All_CancellaAllegato'],
} as const satisfies Record<Change, readonly [icon: string, word: TextKey]>;

const line = (...parts: readonly (string | number | null | undefined)[]): string => parts.filter(Boolean).join(' · ');

/** The attachments of one thing by their types, with what can be done to them. */
@customElement('attachment-list')
export class AttachmentList extends LoadingPart<readonly Row[]> {
  @property({ attribute: false }) owner!: AttachmentOwner;

  protected override async load(meanwhile: (rows: readonly Row[]) => void): Promise<readonly Row[]> {
    const known = await this.owner.known?.() ?? [];
    if (known.length > 0) meanwhile(await rowsOf(known));
    return rowsOf(await this.owner.list());
  }

  protected override draw(rows: readonly Row[]): TemplateResult {
    if (rows.length === 0) return empty(attachOutline, text('mob.G_NoData'));
    const types = new Set(rows.map(({ entry }) => entry.desc_tp));
    return html`${[...types].map((type) => html`<h3 class="section">${type}</h3><div>${rows.filter(({ entry }) => entry.desc_tp === type).map(this.row)}</div>`)}`;
  }

  private readonly row = ({ entry, address }: Row): TemplateResult => {
    const { name, desc, dt_ini, ute_ins, dim_kb, offline } = entry;
    const look = { start: picture(address, 'thumb', all_getIconaFile(name)), title: desc || name, open: () => act(() => openAttachment(entry)) };
    const state = !this.owner.send ? nothing : offline ? badge('wait', timeOutline, text('mob.Doc_Da_Inviare')) : badge('good', cloudDoneOutline, text('mob.Doc_inviato'));
    return isTablet()
      ? listRow({ ...look, lines: [line(dt_ini && momentText(dt_ini), dim_kb, ute_ins)], end: html`${state}${this.buttons(entry)}` })
      : listRow({ ...look, lines: [line(dt_ini && dateText(dt_ini), ute_ins), html`${state} ${dim_kb}`], end: this.menu(entry) });
  };

  private changesOf({ offline }: AttachmentListEntry): Change[] {
    return (Object.keys(changes) as Change[]).filter((change) => this.owner[change] && (change !== 'send' || offline));
  }

  private buttons(entry: AttachmentListEntry): Content {
    if (entry.sn_upload === 'N') return nothing;
    return html`${this.changesOf(entry).map((change) => iconButton(changes[change][0], text(changes[change][1]), () => this.change(entry, change)))}`;
  }

  /** On phones one button stands for all that can be done. */
  private menu(entry: AttachmentListEntry): Content {
    const offered = this.changesOf(entry);
    if (offered.length === 0) return nothing;
    const entries = Object.fromEntries(offered.map((change) => [change, { text: text(changes[change][1]), danger: change === 'remove' }]));
    return iconButton(ellipsisVertical, text('mob.G_Menu'), async (event) => {
      const change = await menu<Change>(event, entries);
      if (change) await this.change(entry, change);
    });
  }

  private async change(entry: AttachmentListEntry, change: Change): Promise<void> {
    let hasChanged: boolean | undefined; // it stays undefined after a failure, which may have changed something
    await act(async () => { hasChanged = await changeAttachment(db, this.owner, entry, change); });
    if (hasChanged !== false) await this.initialize();
  }

  /** Lets the user attach files. */
  async nuovoAllegato(): Promise<void> {
    await act(async () => { if (await addAttachments(db, this.owner)) void this.initialize(); });
  }
}
