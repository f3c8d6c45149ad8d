import { signal } from '@preact/signals-core';
import { folderOpenOutline, settingsOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { getDescrizioneDitta, getIdDitta } from '#core/company/company.ts';
import { isAttivaSoloWorkOrder, showsCompanyName } from '#core/company/modules.ts';
import { idP_isAPNPR } from '#core/company/rights.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { db } from '#database/db.ts';
import { exitApp } from '#device/app.ts';
import { getOsType } from '#device/identity.ts';
import { attempt } from '#ui/act.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { drawn } from '#ui/drawn.ts';
import { conditionChips, filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { busy, empty, iconButton, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import type { CaseKey, CaseListRow } from '../../case.ts';
import { idPra_checkJsonFiltro, noFilter, ofSubject, subjectIds, type CaseFilter } from '../../filter/rules/filter.ts';
import { idPra_inizializzaFiltro } from '../../filter/saved.ts';
import { openCase } from '../../open-case.ts';
import { caseRow } from '../parts/case-row.ts';
import { caseTables, idPra_caricaPraticheDaDB, showNotifications } from '../query.ts';
import { isRefreshing, refreshCases } from '../refresh.ts';

declare global {
  interface Elements { pratichePanel: CaseList }
}

/** A customer or prospect whose cases are listed. */
interface Subject extends SubjectKey { readonly name: string }

/** The cases of the current company, or only those of one customer or prospect. */
@screen('pratichePanel')
export class CaseList extends Screen<{ readonly subject?: Subject }> {
  private readonly filter = signal(noFilter);
  /** The filter of the list. The one above changes while the user fills it in. */
  @state() private listed: CaseFilter | undefined;
  private source: Source<CaseListRow> = { tables: [], page: async () => [] };

  /** Begins with the company's own filter, each time that the list is shown. */
  override async initialize(): Promise<void> {
    const { subject } = this.params;
    this.filter.value = ofSubject(await idPra_inizializzaFiltro(db) ?? noFilter, subject ? subjectIds(subject.tipo, subject.id) : noFilter);
    this.list();
  }

  private list(): void {
    const filter = this.filter.value;
    if (JSON.stringify(filter) !== JSON.stringify(this.listed)) { // otherwise the list stays where the user has scrolled it
      this.source = { tables: caseTables, page: (offset, limit) => idPra_caricaPraticheDaDB(db, filter, offset, limit) };
      this.listed = filter;
    }
    void drawn().then(this.refresh);
  }

  private readonly refresh = (): Promise<void> => attempt(async () => {
    await refreshCases(db, !this.params.subject);
    await showNotifications(db);
  });

  /** As the home screen the list has no page to go back to. */
  override async mayLeave(): Promise<boolean> {
    if (!isAttivaSoloWorkOrder()) return true;
    if (await idOrd_openConfirm(text('mob.G_ExitTitle'), text('mob.G_ExitMessage'))) await exitApp();
    return false;
  }

  protected override render(): TemplateResult {
    const { pratiche_mostrate } = this.filter.value;
    const conditions = idPra_checkJsonFiltro(this.filter.value);
    const isHome = isAttivaSoloWorkOrder();
    return html`
      ${pageHead(text(pratiche_mostrate === 'DICOMPETENZA' ? 'mob.Pra_DiCompetenza' : 'mob.Pra_InCarico'), {
        about: this.params.subject?.name ?? null,
        ids: { title: 'idPratichePanelTitle' },
        ...(isHome && getOsType() !== 'Android' && { start: nothing }),
        end: html`
          ${filterButton({ id: 'idFilterPraButton', conditions: conditions.length, open: this.narrow })}
          ${isHome ? iconButton(settingsOutline, text('mob.G_Sett'), this.openSettings) : nothing}`,
      })}
      ${busy(isRefreshing())}
      <paged-list id="workOrder" .source=${this.source} .row=${this.row} .key=${({ id_pra_t_app }: CaseListRow) => id_pra_t_app} .fetchLatestFn=${this.refresh}
        .above=${conditionChips(conditions, this.narrow)}
        .none=${empty(folderOpenOutline, text('mob.Pra_NessunaPraticaDisponibile'))}></paged-list>
      ${idP_isAPNPR()
        ? html`<footer class="foot"><div class="actions">${newButton(text('mob.Pra_NuovaPratica'), this.creaPratica, { alone: true, id: 'idNuovaPraticaBtn' })}</div></footer>`
        : nothing}
      ${showsCompanyName() ? html`<footer class="foot"><p class="brand" id="idPraBarraTarvello">${getDescrizioneDitta()}</p></footer>` : nothing}`;
  }

  private readonly row = (one: CaseListRow): TemplateResult => caseRow(one, { open: () => this.openCase(one), ofOthers: this.filter.value.pratiche_mostrate === 'DICOMPETENZA' });

  private readonly openCase = ({ id_pratica_t: id, id_ditta }: CaseKey): Promise<void> => attempt(async () => {
    await openCase(db, id, id_ditta!);
    await this.initialize();
  });

  private readonly openSettings = (): Promise<void> => attempt(async () => {
    await open('mainSettings');
    if (this.isConnected) await this.initialize(); // otherwise the user has logged out there
  });

  /** Makes a new case and opens it. */
  private readonly creaPratica = async (): Promise<void> => {
    const id = await open('praticheCrea', {});
    if (id) await this.openCase({ id_pratica_t: id, id_ditta: getIdDitta() });
  };

  /** Opens the filter. What was changed there applies even when the user only leaves it. */
  private readonly narrow = async (): Promise<void> => {
    const before = this.filter.value;
    const asked = await open('praticheFiltri', { filter: this.filter });
    if (asked || this.filter.value !== before) this.list();
  };
}
