/*
 * Lists contracts and lets the user sort, narrow, open, mail, delete and create them. The filter
 * and the chosen order are kept here, and list() makes a source from them that the paged list
 * reads. That source doesn't follow later changes, so whatever changes the filter or the order has
 * to call list() afterwards. The work on a contract is done by other modules, called through act
 * or attempt.
 */
import { signal } from '@preact/signals-core';
import { documentTextOutline, swapVerticalOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { askToDestroy, idOrd_openConfirm, menu } from '#ui/dialogs.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { conditionChips, filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { empty, iconButton, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { allContracts, conditionsFor } from '../../rules/contract-filter.ts';
import { loadContract } from '../../saved/load.ts';
import { deleteContract } from '../../saved/save.ts';
import type { VsgContrattiHlvRow } from '../../schema/rows.ts';
import { mailContract } from '../../sending/mail.ts';
import { openContract, openNewContract } from '../../wizard/open.ts';
import { idContrHlv_getContrattiHlv, operations, type SortedBy } from '../list.ts';
import { contractRow } from '../parts/contract-row.ts';

declare global {
  interface Elements { idContrattiHlvPanel: ContractList }
}

/** A customer or prospect whose contracts are listed. */
interface Holder extends SubjectKey { readonly name: string }

/** The contracts and mandates of the current company, or only those of one holder. */
@screen('idContrattiHlvPanel')
export class ContractList extends Screen<{ readonly holder?: Holder }> {
  /**
   * Shared with the filter panel, which changes it while it is open.
   */
  private readonly filter = signal(allContracts);
  private sortedBy?: SortedBy | undefined;
  private operations: Options = [];
  /**
   * Has no rows, so that the screen can be drawn before initialize has made the real source.
   */
  @state() private source: Source<VsgContrattiHlvRow> = { tables: [], page: async () => [] };

  /**
   * The source is set before the wait, so the contracts don't depend on how long the operations
   * take to load.
   */
  override async initialize(): Promise<void> {
    this.list();
    this.operations = await operations(db);
  }

  /**
   * Makes a new object each time, also with the same filter and order. That change of identity is
   * what makes the screen render again and hand the list its new source.
   */
  private list(): void {
    this.source = idContrHlv_getContrattiHlv(db, { filter: this.filter.value, sortedBy: this.sortedBy, holder: this.params.holder });
  }

  protected override render(): TemplateResult {
    // Worked out once for both the number on the filter button and the chips above the list, so
    // the two agree.
    const conditions = conditionsFor(this.filter.value, this.operations);
    return html`
      ${pageHead(text('mob.Cohv_ContrattiMandati'), {
        about: this.params.holder?.name ?? null,
        ids: { bar: 'idContrattiHlvToolbar', title: 'idContrattiHlvPanelTitle' },
        end: html`
          ${iconButton(swapVerticalOutline, text('mob.G_OrdinaPer'), this.sort)}
          ${filterButton({ id: 'idOpenFiltroContHlvButton', conditions: conditions.length, open: this.narrow })}`,
      })}
      <paged-list id="idContrattiHlvGrid" class="read" .source=${this.source} .key=${({ id_app }: VsgContrattiHlvRow) => id_app} .row=${this.row}
        .above=${conditionChips(conditions, this.narrow)}
        .none=${empty(documentTextOutline, text('mob.G_NoData'))}></paged-list>
      <footer class="foot"><div class="actions">${newButton(text('mob.Cohv_NuovoCli'), this.create, { alone: true, id: 'idContrattiHlvMenuButton' })}</div></footer>`;
  }

  /**
   * A field and not a method, so that the list gets the same function at each render and this
   * stays bound.
   */
  private readonly row = (contract: VsgContrattiHlvRow): TemplateResult => contractRow(contract, {
    open: () => act(() => openContract(db, contract.id_app!)), remove: () => this.cancellaRiga(contract), mail: () => this.mail(contract),
  });

  /** Mails the documents of a contract that is sent. */
  private readonly mail = async ({ id_app }: VsgContrattiHlvRow): Promise<void> => {
    // The answer decides only about the notes: after a no the mail is still made, without them.
    const withNotes = await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.Cohv_AggiungereNoteAgenteInMail'));
    await act(async () => mailContract(db, await loadContract(db, id_app!), { withNotes }));
  };

  /** Lets the user choose between a contract and a mandate. */
  private readonly create = (event: Event): Promise<void> => attempt(async () => {
    // The key of the chosen entry comes back and is passed on as the kind, C or M. Leaving the
    // menu without a choice creates nothing.
    const kind = await menu(event, { C: text('mob.Cohv_NuovoContratto'), M: text('mob.Cohv_NuovoMandato') });
    if (kind) await openNewContract(db, kind);
  });

  /** Deletes a contract. After a lost answer the user is told that the server may have it. */
  private readonly cancellaRiga = async (contract: VsgContrattiHlvRow): Promise<void> => {
    // Only the value S brings the warning about the server; any other value, also none, gets the
    // ordinary question. Nothing is deleted before the user agrees.
    const question = contract.err_trasf_mrv === 'S' ? 'mob.Cohv_DeleteArrived' : 'mob.Cohv_ConfermaEliminaContratto';
    if (await askToDestroy(text('mob.G_Attenzione'), text(question), text('mob.CD_Cancella'))) await act(() => deleteContract(db, contract));
  };

  private readonly sort = (event: Event): Promise<void> => attempt(async () => {
    // The keys are the column names that go into ORDER BY, so the choice can be used as it is. A
    // further order needs an entry here and in SortedBy.
    const chosen = await menu<SortedBy>(event, {
      dt_ord: text('mob.Cohv_Data'), des_operazione: text('mob.Cohv_Operazione'), cod_doc: text('mob.Cohv_Documento'), des_hotel_ord: text('mob.Cohv_Hotel'),
      intestatario: text('mob.Cohv_Intestatario'), stato: text('mob.Cohv_StatoContratto'),
    });
    // Without a choice the order stays, and the contracts aren't read again.
    if (!chosen) return;
    this.sortedBy = chosen;
    this.list();
  });

  /** Opens the filter. What was changed there applies even when the user only leaves it. */
  private readonly narrow = (): Promise<void> => attempt(async () => {
    // Kept for a comparison by identity. It works as long as the panel replaces the filter with
    // another object, as its clear button does; a filter altered in place would look unchanged,
    // and the list would stay as it was. Clearing a filter that is still allContracts reads
    // nothing again.
    const before = this.filter.value;
    await open('idFiltroContHlv', { filter: this.filter, operations: this.operations, anchor: this.querySelector('#idOpenFiltroContHlvButton')! });
    if (this.filter.value !== before) this.list();
  });
}
