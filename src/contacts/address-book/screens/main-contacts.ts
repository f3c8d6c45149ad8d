import { ellipsisVertical, mapOutline, starOutline, walletOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { idSMaga_checkDISAN } from '#articles/stock/gates.ts';
import { text } from '#base/texts.ts';
import { company, getDescrizioneDitta, setting } from '#core/company/company.ts';
import { isAttivoDocumenti, isAttivoGiriVisite } from '#core/company/modules.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import type { PagedList } from '#ui/paged-list.ts';
import { icon, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import { open } from '#ui/stack.ts';
import { list, listing, nobody, type ListedPerson, type Listing } from '../../listed.ts';
import { datiSog, idRubr_inizializzaCardDetail, subjectOpen } from '../../opened.ts';
import { recentPeople, remember } from '../../recent.ts';
import { filter, filtersSet, idRubr_ricercaRubrica, noFilter, searchText } from '../../search.ts';
import { personRow } from '../parts/person-row.ts';
import '../parts/subject-panel.ts';
import { syncListedDeadlines } from '../sync-deadlines.ts';

declare global {
  interface Elements { mainContacts: MainContacts; contactlist: PagedList<ListedPerson> }
}

const found = (text: string): Listing => ({
  kind: 'search', tables: ['anasog', 'sog_age', 'attributi'], page: (offset, limit) => idRubr_ricercaRubrica(db, text, offset, limit),
});

/** The address book: a list of people. The one that is tapped opens beside the list, or on phones in its place. */
@screen('mainContacts')
export class MainContacts extends Screen {
  override readonly keep = true;
  private shown = company.value.id;

  /** Reads all names once while the user begins to type. They are in memory then, and the first search is as fast as the next. */
  override async initialize(): Promise<void> {
    await idRubr_ricercaRubrica(db, '\x01');
  }

  /** Starts the search again, from the first page. */
  cerca(): void {
    list(found(searchText.value));
  }

  /** Empties the list, the search text and the filter: after a synchronisation, or in another company, they may no longer fit. */
  ResetMainContacts(): void {
    filter.value = noFilter;
    list(nobody);
  }

  override mayLeave(): boolean {
    if (this.querySelector('.beside-list')!.checkVisibility()) return true;
    subjectOpen.value = false; // on phones the panel covers the list, and the first way back leads there
    return false;
  }

  protected override updated(): void {
    super.updated();
    if (company.value.id === this.shown) return;
    this.shown = company.value.id;
    this.ResetMainContacts();
  }

  protected override render(): TemplateResult {
    const { kind } = listing.value;
    const filters = filtersSet();
    return html`
      ${pageHead(getDescrizioneDitta(), {
        ids: { bar: 'idMainToolbarContacts', back: 'idBackToMain', title: 'idTitleAziendeContacts' },
        end: isAttivoDocumenti()
          ? html`<button type="button" class="btn" id="idMenuSyncInContacts" aria-label=${text('mob.G_Menu')} @click=${this.more}>${icon(ellipsisVertical)}</button>`
          : nothing,
      })}
      <div class="beside">
        <div class="beside-list">
          <div class="tools" id="idSearchSql">
            ${searchField({
              placeholder: text('mob.Rub_RagSocPartIvaCodFisc'), typed: searchText, search: () => this.cerca(), whileTyping: true, ids: { field: 'contact_search_co' },
            })}
            <div class="choices">
              <button type="button" class="btn" id="idStella" aria-pressed=${kind === 'recent'} @click=${() => list(recentPeople(db))}>
                ${icon(starOutline, text('mob.Doc_Recenti'))}
              </button>
              <button type="button" class="btn" id="giriVisiteBtn" ?hidden=${!isAttivoGiriVisite()} aria-pressed=${kind === 'round'}
                @click=${() => open('giriVisiteFilter')}>
                ${icon(mapOutline, text('mob.Rub_GiriVisite'))}
              </button>
              ${filterButton({ id: 'idfilter', conditions: filters, open: () => this.narrow() })}
            </div>
          </div>
          <paged-list id="contactlist" .source=${listing.value} .row=${this.row}
            .none=${kind === 'none' ? searchHint(() => this.cerca()) : undefined}></paged-list>
          ${setting('-PRPGE') === 'S'
            ? html`
              <footer class="foot"><div class="actions">
                ${newButton(text('mob.G_NewProspect'), () => open('idProspectPanel', 'new'), { alone: true, id: 'NuovoProspectButton' })}
              </div></footer>`
            : nothing}
        </div>
        <subject-panel class="beside-detail" id="idContactDetailTablet" ?hidden=${!subjectOpen.value}></subject-panel>
      </div>`;
  }

  private readonly row = (person: ListedPerson): TemplateResult => personRow(person, this.choose);

  private readonly choose = (person: ListedPerson): Promise<void> => act(async () => {
    if (!await idSMaga_checkDISAN(db, person)) return;
    await idRubr_inizializzaCardDetail(db, person);
    subjectOpen.value = true;
    remember(datiSog.value!); // it may have become a customer just now
  });

  /** Opens the filter. A change applies to the list of results even when the user only leaves the filter. */
  private async narrow(): Promise<void> {
    const before = [filter.value, searchText.value];
    const asked = await open('idFiltroRubr');
    const changed = filter.value !== before[0] || searchText.value !== before[1];
    if (asked || (changed && listing.value.kind === 'search')) this.cerca();
  }

  private async more(event: Event): Promise<void> {
    if (await menu(event, { deadlines: { text: text('mob.G_SyncScadenze'), icon: walletOutline } })) await act(() => syncListedDeadlines(db));
  }
}
