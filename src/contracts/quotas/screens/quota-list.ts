import { html, type TemplateResult } from 'lit';
import '#ui/paged-list.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { isBought, type QuotaRow } from '../../rules/contract.ts';
import { quotaRow, tradedQuotaRow } from '../parts/quota-row.ts';
import type { Quota } from '../quotas.ts';

declare global {
  interface Elements { idEditContrHlvListPanel: QuotaList }
}

interface Params {
  readonly heading: string;
  readonly tipo_riga: QuotaRow['tipo_riga'];
  readonly source: Source<Quota>;
}

/** The quotas that can be added to a contract. It answers with the one that is tapped. */
@screen('idEditContrHlvListPanel')
export class QuotaList extends Screen<Params, Quota> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { heading, source } = this.params;
    const row = isBought(this.params) ? quotaRow : tradedQuotaRow;
    return html`
      ${panelHead(heading)}
      <paged-list id="idEditContrHlvListArt" class="read" .source=${source} .key=${({ id_articolo }: Quota) => id_articolo}
        .row=${(quota: Quota) => row(quota, () => this.close(quota))}></paged-list>`;
  }
}
