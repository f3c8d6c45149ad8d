import { createOutline, folderOpenOutline, informationCircleOutline, locationOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { countChange } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { caseRow } from '#cases/list/parts/case-row.ts';
import { openCase } from '#cases/open-case.ts';
import { shownCase, type OnlineCaseRow } from '#cases/search/online.ts';
import { getIdDitta } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { gps_mostraCoordinateSuMappa } from '#device/position.ts';
import { act } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, icon, iconButton, newButton } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { ServerScreen } from '#ui/server-screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { createCase, idPra_getPraticheRisorse } from '../cases.ts';
import { resourceInfo } from '../parts/resource-info.ts';
import type { OpenResource } from '../records.ts';
import { kindName, mayEdit, nameOf } from '../rules/resource.ts';
import { idRis_getRisorsa, resourcesOnServer } from '../server.ts';

declare global {
  interface Elements { risorsaDetail: ResourcePage }
}

/** A resource, and the cases that are about it. */
@screen('risorsaDetail')
export class ResourcePage extends ServerScreen<OpenResource> {
  protected override readonly tables = resourcesOnServer;
  protected override readonly load = async ({ id_risorsa, config }: OpenResource): Promise<OpenResource> => ({ ...await idRis_getRisorsa(db, id_risorsa, config.company), config });
  @state() private tab: 'info' | 'cases' = 'info';
  @state() private cases!: Source<OnlineCaseRow>;

  override initialize(): void {
    this.cases = onePage([], () => idPra_getPraticheRisorse(db, this.params.id_risorsa));
  }

  protected override render(): TemplateResult {
    const { params: resource, tab } = this;
    const { config, latitudine, longitudine, tipo } = resource;
    const button = (name: typeof this.tab, svg: string, word: string): TemplateResult =>
      html`<button type="button" class="tab" aria-pressed=${tab === name} @click=${() => { this.tab = name; }}>${icon(svg)}${word}</button>`;
    return html`
      ${pageHead(kindName(config, tipo), {
        about: nameOf(resource),
        end: latitudine && longitudine
          ? html`
            <button type="button" class="btn" id="localizzaRisorsa" aria-label=${text('mob.Plan_Localizza')}
              @click=${() => act(() => gps_mostraCoordinateSuMappa(latitudine, longitudine))}>${icon(locationOutline)}</button>`
          : nothing,
      })}
      ${tab === 'info'
        ? html`<div class="scroll" tabindex="0">${resourceInfo(resource)}</div>`
        : html`
          <paged-list id="praticheRisorsaList" .source=${this.cases} .key=${({ idPraT }: OnlineCaseRow) => idPraT} .row=${this.row} .fetchLatestFn=${async () => {}}
            .none=${empty(folderOpenOutline, text('mob.Pra_NessunaPraticaDisponibile'))}></paged-list>`}
      <footer class="foot"><div class="tabs">
        ${button('info', informationCircleOutline, text('mob.G_Info'))}${button('cases', folderOpenOutline, text('mob.G_Pratiche'))}
        <span class="actions">
          ${tab === 'info' && mayEdit(config, tipo) ? iconButton(createOutline, text('mob.Ris_ModificaRisorsa'), this.editRisorsa, 'main') : nothing}
          ${tab === 'cases' && config.APNPR === 'S' ? newButton(text('mob.Ris_NuovaPratica'), this.creaPratica, { id: 'nuovaPraticaBtn' }) : nothing}
        </span>
      </div></footer>`;
  }

  private readonly row = (one: OnlineCaseRow): TemplateResult => caseRow(shownCase(one), {
    ofOthers: true, open: () => act(async () => { await openCase(db, one.idPraT, getIdDitta()); this.initialize(); }),
  });

  private readonly creaPratica = (): Promise<void> => act(async () => { await createCase(db, this.params); this.initialize(); });

  private readonly editRisorsa = (): Promise<void> => this.change((resource) => open('risorsaEdit', resource).finally(() => countChange(resourcesOnServer)));
}
