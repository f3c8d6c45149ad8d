import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import type { SubjectData } from '#contacts/subject.ts';
import { db } from '#database/db.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { idContHlv_caricaJsonAnagrafiche } from '../../download/people.ts';
import { ownedQuotaRow } from '../parts/quota-row.ts';
import type { Quota } from '../quotas.ts';
import { idContrHlv_quoteSoggetto } from '../search.ts';

declare global {
  interface Elements { idProprietaContrHlv: OwnedQuotas }
}

/** The quotas that a customer owns or holds. */
@screen('idProprietaContrHlv')
export class OwnedQuotas extends Screen<SubjectData> {
  private source!: Source<Quota>;

  override initialize(): Promise<void> {
    this.source = idContrHlv_quoteSoggetto(db, this.params.id_sogg!);
    return idContHlv_caricaJsonAnagrafiche();
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Proprieta'), { about: this.params.rag_soc_ric, ids: { title: 'idProprietaContrHlvTitle' } })}
      <paged-list class="read" still .source=${this.source} .key=${({ id_articolo }: Quota) => id_articolo} .row=${ownedQuotaRow}></paged-list>`;
  }
}
