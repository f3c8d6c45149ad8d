import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { FieldFailure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { CaseFilter } from '../rules/filter.ts';
import { idPra_checkFiltroDesc, idPra_salvaFiltro } from '../saved.ts';

declare global {
  interface Elements { praticheSalvaFiltro: SaveFilter }
}

/** Saves a filter under a name, and answers with its id. */
@screen('praticheSalvaFiltro')
export class SaveFilter extends Screen<CaseFilter, number> {
  override readonly panel = true;
  override readonly low = true;
  @state() private entry: Pick<CaseFilter, 'descrizione' | 'filtro_default'> = { descrizione: '', filtro_default: 'N' };

  override initialize(): void {
    const { descrizione, filtro_default } = this.params;
    this.entry = { descrizione, filtro_default };
  }

  protected override render(): TemplateResult {
    const isSaved = this.params.id_filtri_t !== null;
    return html`
      ${panelHead(text('mob.Plan_Filtro'))}
      <div class="panel-body">
        <ion-input id="idEditFiltroPraDesc" class="field long" autocapitalize="sentences" maxlength="50" label=${text('mob.Pra_Descrizione')} label-placement="stacked"
          ${bind(this.entry, 'descrizione')}></ion-input>
        <ion-toggle id="idEditFiltroPraDefault" justify="space-between" ${bind(this.entry, 'filtro_default')}>${text('mob.Pra_Default')}</ion-toggle>
      </div>
      <footer class="panel-foot">
        ${isSaved ? html`<button type="button" class="btn" id="idSalvaComeNuovoButton" @click=${() => this.save(null)}>${text('mob.Pra_SalvaComeNuovo')}</button>` : nothing}
        <button type="button" class="btn main" id="idSalvaButton" @click=${() => this.save(this.params.id_filtri_t)}>${text(isSaved ? 'mob.Pra_Aggiorna' : 'mob.Pra_Salva')}</button>
      </footer>`;
  }

  private readonly save = (id_filtri_t: number | null): Promise<void> => act(async () => {
    const { descrizione } = this.entry;
    if (!descrizione.trim()) throw new FieldFailure(text('mob.Pra_CampiObbligatoriMancanti'), 'descrizione');
    if (id_filtri_t === null && await idPra_checkFiltroDesc(db, descrizione)) throw new FieldFailure(text('mob.Pra_EsisteFiltroStessaDesc'), 'descrizione');
    this.close(await idPra_salvaFiltro(db, { ...this.params, ...this.entry, id_filtri_t }));
  });
}
