import { homeOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import type { DestinatariRow } from '#database/rows.ts';
import { db } from '#database/db.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isTablet } from '#ui/stack.ts';
import { idRubr_getDestinatariSoggetto, type SubjectData } from '../../subject.ts';

declare global {
  interface Elements { idDestinatariPanel: Consignees }
}

const joined = (parts: readonly (string | null | undefined | false)[], between = ' '): string => parts.filter(Boolean).join(between);

/** Where the goods of a customer can go. */
@screen('idDestinatariPanel')
export class Consignees extends Screen<SubjectData> {
  override readonly panel = true;
  override readonly low = !isTablet();
  @state() private consignees: readonly DestinatariRow[] = [];

  override async initialize(): Promise<void> {
    this.consignees = await idRubr_getDestinatariSoggetto(db, this.params.id_sogg!, this.params.id_az_mrv!);
  }

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.CD_Destinatari'))}
      <div class="options read" id="idDestinatariList">
        ${this.consignees.length === 0 ? empty(homeOutline, text('mob.G_NoData')) : this.consignees.map((one) => listRow({
          title: joined([one.ragsoc_1, one.ragsoc_2]),
          lines: [
            joined([one.indirizzo, one.localita, one.cap, one.prov && `(${one.prov})`, one.nazione]),
            joined([one.telefono_1, one.telefono_2], ' - '),
          ].filter(Boolean),
        }))}
      </div>`;
  }
}
