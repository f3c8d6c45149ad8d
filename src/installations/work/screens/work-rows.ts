import { addOutline, documentTextOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { onlineBadge } from '#ui/online-badge.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon, iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import '../../installations.css';
import { checkAndSave } from '../confirm.ts';
import { readWork, workTables, type ListedWork, type WorkSection } from '../list.ts';
import { idImp_creaRicambioImp, rowFrom } from '../new-row.ts';
import { mayChoosePart, partOf } from '../part-prices.ts';
import { workRow } from '../parts/work-row.ts';
import type { WorkPlace } from '../place.ts';
import { mayAdd } from '../rules/may-add.ts';
import { idImp_getTipiRicambioAbilitati, rowTypes, type RowType } from '../rules/row-types.ts';

declare global {
  interface Elements { ricambiImpianto: WorkRows }
}

/** The work on a part of an installation or on the case as a whole. It answers with "document" if the user wants to make one. */
@screen('ricambiImpianto')
export class WorkRows extends Screen<WorkPlace, 'document'> {
  @state() private sections: readonly WorkSection[] = [];
  private changes = 0;

  override async initialize(): Promise<void> {
    this.changes = changesOf(workTables);
    this.sections = await readWork(db, this.params);
  }

  protected override willUpdate(): void {
    if (this.hasUpdated && changesOf(workTables) !== this.changes) void attempt(() => this.initialize());
  }

  protected override render(): TemplateResult {
    const { texts: { installation, groups, components }, settings } = this.params;
    return html`
      ${pageHead(installation, { end: onlineBadge() })}
      <div class="scroll">
        ${groups || components ? html`<header class="subject"><h2>${components ? html`<small>${groups}</small>${components}` : groups}</h2></header>` : nothing}
        ${this.sections.map((section) => this.section(section))}
      </div>
      ${idImp_getTipiRicambioAbilitati(settings).insGenerico ? html`
        <footer class="foot"><div class="actions">
          <button type="button" class="btn main" @click=${() => this.close('document')}>${icon(documentTextOutline)}${text('mob.Imp_craDoc')}</button>
        </div></footer>` : nothing}`;
  }

  private section({ type, rows }: WorkSection): TemplateResult {
    const { head, settings } = this.params;
    const title = text(type === 'ACCORDO' ? 'mob.Pra_Accordo' : rowTypes[type].label);
    return html`
      <h3 class="section"><strong>${title}</strong>${type !== 'ACCORDO' && mayAdd(head, settings) ? iconButton(addOutline, title, () => this.add(type), '') : nothing}</h3>
      <div>
        ${rows.map((row) => workRow(row, { settings, open: () => this.editRicambio(row), take: () => this.editRicambio(row, true) }))}
        ${rows.length === 0 ? html`<p class="nothing">${text('mob.G_NoData')}</p>` : nothing}
      </div>`;
  }

  /** Lets the user choose an article for a new row. With a quantity the row is saved at once. */
  private readonly add = (type: RowType): Promise<void> => act(async () => {
    if (!await mayChoosePart(db, this.params)) return;
    const chosen = await open('ricercaArticoliRicambiImpianto', { place: this.params, type });
    if (!chosen) return;
    const row = await idImp_creaRicambioImp(db, this.params, type, chosen.article);
    await (chosen.direct ? checkAndSave(db, this.params, row) : open('ricambiImpiantoEdit', { place: this.params, row }));
  });

  /** Opens a row or, with `direct`, takes one over from the agreement as it is. */
  private readonly editRicambio = (listed: ListedWork, direct = false): Promise<void> => act(async () => {
    const row = await rowFrom(db, this.params, listed, await partOf(db, this.params, listed));
    await (direct ? checkAndSave(db, this.params, row) : open('ricambiImpiantoEdit', { place: this.params, row }));
  });
}
