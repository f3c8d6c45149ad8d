import { timeOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { date2Language, momentText } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, iconButton, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { forget, lastTimes, type LastTime, type Owner } from '../last-times.ts';

declare global {
  interface Elements { idSyncDetail: LastTimes }
}

/** Shows when the areas of a company, or of a person in its address book, were last synchronised. An area whose time is deleted is downloaded again in full. */
@screen('idSyncDetail')
export class LastTimes extends Screen<{ readonly anchor: Element; readonly owner: Owner }> {
  override readonly panel = true;
  override readonly low = true;
  @state() private times: readonly LastTime[] = [];

  override get anchor(): Element {
    return this.params.anchor;
  }

  override async initialize(): Promise<void> {
    this.times = await lastTimes(db, this.params.owner);
  }

  protected override render(): TemplateResult {
    const { owner } = this.params;
    const name = 'modules' in owner ? owner.name : owner.rag_soc_1;
    return html`
      ${panelHead(html`<span id="idSyncDetLabel">${text('mob.G_UltimaSync')}</span>`, { about: name })}
      <div id="idSyncDetCont" class="options">
        ${this.times.length > 0 ? this.times.map((time) => this.row(time)) : empty(timeOutline, text('mob.G_SyncNoApp'))}
      </div>`;
  }

  private row(last: LastTime): TemplateResult {
    const { label, time, own } = last;
    return listRow({
      title: text(label),
      lines: [time ? `${date2Language(time)} (${momentText(time)})` : text('mob.G_Mai')],
      end: own ? iconButton(trashOutline, `${text('mob.CD_Cancella')}: ${text(label)}`, () => act(() => this.forget(last)), 'danger') : nothing,
    });
  }

  private async forget({ code, label }: LastTime): Promise<void> {
    if (!await idOrd_openConfirm(text('mob.G_Attenzione'), `${text('mob.G_ConfermaAzzDtSync')} ${text(label)} ?`)) return;
    await forget(db, this.params.owner, code).catch((cause) => { throw new Failure(text('mob.G_ImpAzzDtSync'), { cause }); });
    await this.initialize();
  }
}
