import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { datiSog } from '#contacts/subject.ts';
import { db } from '#database/db.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { Screen, screen } from '#ui/screen.ts';
import { idContHlv_caricaJsonAnagrafiche } from '../../download/people.ts';
import { ownedQuotaRow } from '../parts/quota-row.ts';
import type { Quota } from '../quotas.ts';
import { idContrHlv_quoteSoggetto } from '../search.ts';

declare global {
  interface Elements { idProprietaContrHlv: OwnedQuotas }
}

/** The quotas that the current subject owns or holds. */
@screen('idProprietaContrHlv')
export class OwnedQuotas extends Screen {
  private readonly subject = datiSog.value!;
  private readonly source = idContrHlv_quoteSoggetto(db, this.subject.tipo === 'S' ? this.subject.id_sogg! : this.subject.id_qel!);

  override initialize(): Promise<void> {
    return idContHlv_caricaJsonAnagrafiche();
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Proprieta'), { about: this.subject.rag_soc_ric, ids: { title: 'idProprietaContrHlvTitle' } })}
      <paged-list class="read" .source=${this.source} .key=${({ id_articolo }: Quota) => id_articolo} .row=${ownedQuotaRow}></paged-list>`;
  }
}
